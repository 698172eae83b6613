/*
 * Tests the points mall at the counter through its calls, on one server with two signed-in tills.
 * An exchange takes three steps: `put` fills the cart, `pay` settles it into a snapshot, and
 * `book` turns that into a bill. The tests share one database and what earlier ones have booked
 * stays, so limits are set relative to `soldIn` and points already spent are gone. Whatever a test
 * switches off it has to switch on again.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { formatAmount, sumOf } from '#shared/amount.ts'
import { addPayment } from '#shared/settlement.ts'
import * as jfExchange from '#store/jfExchange.ts'
import { malls } from '#store/mall.ts'
import { paid, settle, signIn, tillLedger } from '../../testing.ts'
import { openTestShop, receiptOf } from '../../testShop.ts'
import { soldIn } from './goods.ts'

const { server, call } = await openTestShop()
const { db } = server
/**
 * A second till, for goods and points that are wanted in two places at once.
 */
const other = await signIn(server)

// A gold member with 500 of stored value and 2000 points, and one who gets some first.
const [gold, silver] = [1, 3]
const ledger = tillLedger(db)
db.transaction(() => ledger.book({ kind: 'addPoints', member: ledger.member(silver), points: 5000 }))
const articleNamed = (name: string) => db.sql.get`SELECT id, code FROM goods WHERE name = ${name}` as { id: number; code: string }
const entryNamed = async (name: string) => (await call(malls.jfmall.goods.getManageLists, { pageIndex: 1, nameParams: name })).data.list[0]!

const cart = async (member_id = gold) => (await call(jfExchange.getShoppingCartList, { member_id })).data
/**
 * Sends no `id`, so this adds one piece by its barcode.
 */
const put = (name: string, member_id = gold, till = call) => till(jfExchange.setData, { bar_code: articleNamed(name).code, member_id })

type Row = jfExchange.ExchangeRow
const cost = (rows: Row[], field: 'jc_unit_price' | 'jc_unit_point' | 'jc_unit_saving') => sumOf(rows.map((row) => formatAmount(Number(row[field]) * Number(row.jc_number))))

/**
 * Sums up the cart as the till does and settles it, but books nothing: until `book` is called, the
 * result is a payment in progress. `goods` narrows the cart to names that contain it, and the
 * empty default takes all rows.
 */
async function pay(member = gold, till = call, { goods = '', choose }: { goods?: string; choose?: Parameters<typeof settle>[2] } = {}) {
  const goodsData = (await cart(member)).filter((row) => row.goods!.jg_name.includes(goods))
  const payload = { goodsData, usePointsExchangePoint: cost(goodsData, 'jc_unit_point'), usePointsExchangeMoney: cost(goodsData, 'jc_unit_saving') }
  return settle(till, { scene: 'jfmall', amount: cost(goodsData, 'jc_unit_price'), member, payload }, choose)
}
const book = ({ data }: { data: { id: unknown } }, till = call) => till(jfExchange.addinvoice, paid(data.id))

beforeEach(() => {
  // Only carts and the times of snapshots are reset. Bills, points and stored value carry over
  // from test to test.
  db.sql.run`DELETE FROM cart_rows`
  db.sql.run`UPDATE snapshots SET at = 0`
})

test('only what the mall and the shop sell is offered, by specification, at what the member pays', async () => {
  const level_id = Number(db.sql.get`SELECT level FROM members WHERE id = ${gold}`!.level)
  const offered = async (query = {}) => (await call(jfExchange.getGoodsList, { pSize: 100, level_id, ...query })).data.list
  const names = async () => (await offered()).map(({ jg_name }) => jg_name)
  // 海盐小麻花 is missing because its entry has status 2. The others come in the order of their
  // `jg_sort`.
  expect(await names()).toEqual(['茉莉花茶', '手剥山核桃', '九制话梅', '桂花糕', '武夷岩茶', '明前龙井'])

  const [tea] = await offered({ search: '茉莉' })
  expect(tea).toMatchObject({ price: 0, point: 600, saving: 0, children: [] })
  const [sized] = await offered({ search: '明前龙井' })
  // The larger size costs more money but the same points.
  expect(sized!.children!.map(({ sl_title, price, point }) => [sl_title, price, point])).toEqual([['50克', 60, 900], ['100克', 114, 900]])
  // The barcode of one size is enough to find the article.
  expect(await offered({ search: sized!.children![0]!.sl_barCode })).toHaveLength(1)

  // Being off sale on either side is enough: the tea is withdrawn in the shop, the other article
  // in the mall.
  db.sql.run`UPDATE goods SET status = 2 WHERE id = ${Number(tea!.goods_id)}`
  await call(malls.jfmall.goods.setData, { id: sized!.id, jg_status: '2' })
  expect(await names()).toEqual(['手剥山核桃', '九制话梅', '桂花糕', '武夷岩茶'])
  db.sql.run`UPDATE goods SET status = 1 WHERE id = ${Number(tea!.goods_id)}`
  await call(malls.jfmall.goods.setData, { id: sized!.id, jg_status: '1' })
})

test('two tills spend the same points only once', async () => {
  // She has 2000: enough for 900 or for 1200.
  await call(jfExchange.setData, { bar_code: '6910000131', member_id: gold })
  const first = await pay()
  expect(first.code).toBe(200)
  await put('茉莉花茶', gold, other)
  await put('茉莉花茶', gold, other)
  // Two at 600 for the gold card make 1200 points.
  const rest = () => pay(gold, other, { goods: '茉莉花茶' })
  // The 900 are not booked yet, but already count as spent: 1100 are left for 1200.
  expect((await rest()).message).toBe('积分不足')
  expect((await book(first)).code).toBe(200)
  // Booking turns the held points into spent ones, so the same 1100 are left.
  expect((await rest()).message).toBe('积分不足')
})

test('an exchange takes money, points and stored value at once, also what she pays from her card', async () => {
  await put('武夷岩茶')
  await put('武夷岩茶')
  // Putting the same article twice gives one row with a quantity of 2.
  expect(await cart()).toMatchObject([{ jc_number: 2, jc_unit_price: 18, jc_unit_point: 500, jc_unit_saving: 50 }])
  // The money part, 2 × 18, is paid from stored value as well, on top of the saving that the
  // exchange itself costs.
  const snapshot = await pay(gold, call, { choose: (checkout) => addPayment(checkout, checkout.paymentMethodData.find(({ key }) => key === 'rechargePay')!) })
  const bill = await book(snapshot)
  // Booking a snapshot a second time returns the same bill and takes nothing again, or the balance
  // below would be lower.
  expect(await book(snapshot)).toEqual(bill)
  // 500 less 36 for the price and 2 × 50 for the exchange leaves 364.
  expect(receiptOf(bill)).toEqual(expect.arrayContaining(['  2 × ¥18.00 ¥36.00', '储值支付 ¥36.00', '另付储值 100', '另付积分 1000', '储值 : 364']))
  expect(await cart()).toEqual([])
})

// Three ways to fail: an article without an entry in the mall, an unknown code and an empty one.
// None may leave a row in the cart.
test.each([
  ['6910000080', '绿豆糕不是积分商城的商品'], ['123', '没有这个条码的商品'], ['', '请输入条码'],
])('the code "%s" is refused: %s', async (bar_code, message) => {
  expect((await call(jfExchange.setData, { bar_code, member_id: gold })).message).toBe(message)
  expect(await cart()).toEqual([])
})

describe('no more is exchanged than', () => {
  test('a member may have, with what she had before', async () => {
    const { id, goods_id } = await entryNamed('九制话梅')
    // She may have bought some before, so the limit is set to allow exactly two more.
    const before = soldIn('jfmall', Number(goods_id), db, silver)
    await call(malls.jfmall.goods.setData, { id, jg_one_limit_number: before + 2 })
    await put('九制话梅', silver)
    expect((await book(await pay(silver))).code).toBe(200)
    await put('九制话梅', silver)
    // One is booked and one is in the cart, which reaches the limit. The third would exceed it,
    // and the message counts only what is on bills, `before` + 1.
    expect((await put('九制话梅', silver)).message).toBe(`九制话梅每人限购${before + 2}件，该会员已兑换${before + 1}件`)
    const [row] = await cart(silver)
    const change = { ...row!, number_type: 'update' as const, member_id: silver }
    // Changing the number must not get round the limit. The row keeps its old number after the
    // refusal.
    expect((await call(jfExchange.setData, { ...change, jc_number: 2 })).message).toMatch(/每人限购/)
    expect(await cart(silver)).toMatchObject([{ jc_number: 1 }])
    // 0 is no limit.
    await call(malls.jfmall.goods.setData, { id, jg_one_limit_number: 0 })
    expect((await call(jfExchange.setData, { ...change, jc_number: 9 })).code).toBe(200)
  })

  test('the mall gives in all, also while another member is just paying', async () => {
    const { id } = await entryNamed('桂花糕')
    // Leaves exactly one to be had by anybody.
    await call(malls.jfmall.goods.setData, { id, jg_total_limit_number: soldIn('jfmall', articleNamed('桂花糕').id, db) + 1 })
    await put('桂花糕')
    // Both carts can hold the last one, since the carts of other members do not count. Only paying
    // decides.
    await put('桂花糕', silver, other)
    expect((await pay()).code).toBe(200)
    // The first payment is not booked, but it already takes the last piece.
    expect((await pay(silver, other)).message).toMatch(/总共限购/)
  })
})

test('packages count as such, not by their parts', async () => {
  const { id: goods_id } = articleNamed('双人下午茶')
  // The package gets an entry of its own, named differently from the article.
  await call(malls.jfmall.goods.setData, { goods_id, jg_name: '下午茶', jg_is_member_price: 1 })
  const cakes = soldIn('jfmall', articleNamed('桂花糕').id, db)
  // An `id` of 0 means a new row, here named by article and specification instead of a barcode.
  await call(jfExchange.setData, { id: 0, member_id: silver, main_goods_id: goods_id, spe_id: 0, jc_number: 3 })
  expect((await book(await pay(silver))).code).toBe(200)
  // Three packages count as 3 in all and for the member, while 桂花糕 stays where it was.
  expect([soldIn('jfmall', goods_id, db), soldIn('jfmall', goods_id, db, silver), soldIn('jfmall', articleNamed('桂花糕').id, db)]).toEqual([3, 3, cakes])
})
