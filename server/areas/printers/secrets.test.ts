/*
 * Checks with a running test shop that keys go in but don't come out: printers and speakers are
 * saved, read and saved again, and the stored row is compared with what was typed. Two more tests
 * cover what a receipt tells about its printers and the refusal of a test print.
 */
import { expect, test } from 'vitest'
import * as cloudprinter from '#store/cloudprinter.ts'
import type { Printable } from '#store/invoice.ts'
import * as invoice from '#store/invoice.ts'
import type { Operation, Paged } from '#store/operation.ts'
import * as speaker from '#store/speaker.ts'
import { openTestShop } from '../../testShop.ts'

const { server: { db }, call } = await openTestShop()

const printer = { cp_name: '后厨', cp_property: 'cloud', cp_shared: 'yilianyun', cp_machinecode: '4004', cp_msign: 'secret-1', cp_partner: '7', cp_apikey: 'secret-2' }
const loudspeaker = { psc_name: '前台', psc_app_key: 'secret-1', psc_app_secret: 'secret-2', psc_device_code: 'FY1' }

/**
 * The part that both store modules share, loosely typed so that one test can run over either.
 */
interface Module {
  getData: Operation<any, Paged<any>>
  getItem: Operation<any, any>
  setData: Operation<any, any>
}

test.each([
  ['a printer', cloudprinter as Module, printer, 'cp_name', 'cp_apikey'],
  ['a speaker', speaker as Module, loudspeaker, 'psc_name', 'psc_app_secret'],
])('the keys of %s never leave the server, and stay when it is saved with the rest', async (_, { getData, getItem, setData }, made, name, key) => {
  // Saving, listing and reading are collected in this order, so the last answer is the single
  // record.
  const answers = [await call(setData, made)]
  const { id } = answers[0]!.data
  // Reads the row itself, as the answers only show dots.
  const stored = () => JSON.parse(String(db.sql.get`SELECT data FROM records WHERE id = ${id}`!.data))
  answers.push(await call(getData, {}), await call(getItem, id))
  expect(answers.at(-1)!.data[name]).toBe(made[name as never])
  // Both keys begin with this prefix, so one search through all three answers covers them.
  expect(JSON.stringify(answers)).not.toContain('secret-')

  const read = answers.at(-1)!.data
  await call(setData, { ...read, [name]: '二楼' })
  expect(stored()).toMatchObject({ ...made, [name]: '二楼' })
  // The dots with a 9 behind them are neither the untouched mask nor a new key, so they are
  // refused.
  expect((await call(setData, { ...read, [key]: `${read[key]}9` })).message).toMatch(/^请重新输入完整的/)
  // The other key is still sent as dots here and must keep its value while this one changes.
  await call(setData, { ...read, [key]: 'secret-3' })
  expect(stored()).toMatchObject({ ...made, [key]: 'secret-3' })
})

test('a receipt names the printer by its address alone', async () => {
  await call(cloudprinter.setData, { ...printer, cp_property: 'smblue', cp_shared: 'smblue', cp_bluetooth_uuid: '00:11' })
  const { id } = db.sql.get`SELECT max(id) id FROM bills WHERE store = 1`!
  const { printTemplateData } = (await call(invoice.getInvoicePrint, { id: Number(id) })).data as Printable
  // The whole object is compared, so a key of the printer among these parameters would fail the
  // test.
  expect(printTemplateData!.map(({ print_params }) => print_params)).toEqual([{ cp_bluetooth_uuid: '' }, { cp_bluetooth_uuid: '00:11' }])
})

test('a cloud printer\'s test is never reported as sent', async () => {
  const { data: { list } } = await call(cloudprinter.getData, { text: '云打印' })
  expect(await call(cloudprinter.sendTest, { printId: list[0]!.id })).toMatchObject({ code: 400, message: '本地服务器不连接云打印机' })
})
