import { expect, test, vi } from 'vitest'
import { useOnce } from './once.ts'

interface Sale {
  id: number
  total: number
}

/** A server that makes sales, and whose answers may get lost. */
function shop() {
  const sales: Sale[] = [{ id: 1, total: 5 }]
  let isSilent = false
  const reply = <Data>(data: Data) => isSilent ? Promise.reject(new Error('网络连接失败')) : Promise.resolve({ code: 200, message: '', data })
  const make = useOnce(() => reply({ list: sales.toReversed(), page: { totalCount: sales.length } }))
  return {
    sales,
    connect: () => void (isSilent = false),
    /** The connection may break before or after the sale is made, for a moment or for longer. */
    sell: (total: number, { arrives = true, breaks = false, staysBroken = false } = {}) => make(async () => {
      if (arrives) sales.push({ id: sales.length + 1, total })
      isSilent = staysBroken
      return breaks ? Promise.reject(new Error('网络连接失败')) : reply(null)
    }, (sale) => sale.total === total),
  }
}

test('a sale of which no answer told is found, though there was one like it before', async () => {
  const { sales, sell } = shop()
  expect(await sell(5, { breaks: true })).toMatchObject({ code: 200 })
  await expect(sell(5, { arrives: false, breaks: true })).rejects.toThrow('没有收到服务器的回答')
  expect(await sell(5)).toMatchObject({ code: 200 })
  expect(sales).toHaveLength(3)
})

test('as long as nobody knows whether there is one, none is made', async () => {
  const { sales, sell, connect } = shop()
  await expect(sell(7, { breaks: true, staysBroken: true })).rejects.toThrow('没有收到服务器的回答')
  await expect(sell(7)).rejects.toThrow('网络连接失败')
  connect()
  expect(await sell(7)).toMatchObject({ code: 200 })
  await sell(7)
  expect(sales.filter(({ total }) => total === 7)).toHaveLength(2)
})

test('what was changed after the first attempt is not taken for made', async () => {
  const { sales, sell, connect } = shop()
  await expect(sell(7, { breaks: true, staysBroken: true })).rejects.toThrow('没有收到服务器的回答')
  connect()
  expect(await sell(8)).toMatchObject({ code: 0, message: '刚才的单据已经生成，请核对后再提交' })
  expect(sales).toHaveLength(2)
})

test('who may not see the sales can make them, and is asked to look after one without an answer', async () => {
  const make = useOnce(async () => ({ code: 403, message: '', data: { list: [], page: { totalCount: 0 } } }))
  expect(await make(async () => ({ code: 200, message: '', data: null }), () => true)).toMatchObject({ code: 200 })
  await expect(make(() => Promise.reject(new Error('网络连接失败')), () => true)).rejects.toThrow('请先核对')
})

test('while the server refuses to say what was made, nothing more is sent', async () => {
  let code = 200
  const make = useOnce(async () => ({ code, message: '', data: { list: [], page: { totalCount: 0 } } }))
  const request = vi.fn(async () => {
    code = 500
    throw new Error('网络连接失败')
  })
  await expect(make(request, () => true)).rejects.toThrow('没有收到服务器的回答')
  await expect(make(request, () => true)).rejects.toThrow('请稍后再试')
  expect(request).toHaveBeenCalledOnce()
})
