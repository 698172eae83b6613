/*
 * Times the list of bills under several filters, and the reports over a month or a year, in a shop
 * with 1,000 bills and in one with many. The filters and the reports both become named requests,
 * which `compareShops` sends to the two shops in turns. Before that, `openShop` fills each
 * database through the ledger, with dates, customers and ways of paying spread by the bill's
 * index, so that the filters and spans have something to choose from.
 */
import { formatDate } from '#blocks/time.ts'
import * as charts from '#store/commonCharts.ts'
import * as invoice from '#store/invoice.ts'
import { openLedger } from '../server/ledger/ledger.ts'
import { startShop } from '../server/testing.ts'
import { compareShops, type Measured } from './shops.ts'

/**
 * In seconds, like the times that the ledger is given.
 */
const year = 365 * 86_400

const lists: Record<string, Partial<invoice.BillFilter>> = {
  'first page of the bills': {},
  'page in the middle': { page: 0 },
  'of a kind': { sc_consumeType: 'rechargeMoney' },
  'paid in a way': { consumePayType: '储值支付' },
  'undone': { payStatus: 3 },
  'end of a number': { searchSerm: '4711' },
  'a whole phone number': { memberText: '19900000123' },
  'a character of a name': { memberText: '雨' },
}

const span = (days: number) => ({ startTime: formatDate(Date.now() / 1000 - days * 86_400), endTime: formatDate(Date.now() / 1000) })
const reports: Record<string, Measured['request']> = {
  'business of a month': (till) => till(charts.getChartsServiceData, { ...span(30), payType: 'noLimit' }),
  'business of a year, in cash': (till) => till(charts.getChartsServiceData, { ...span(365), payType: 'cashPay' }),
  'goods of a month': (till) => till(charts.getChartsGoodsData, { ...span(30), pageQuantity: 1, pSizeQuantity: 10, pageAmount: 1, pSizeAmount: 10 }),
  'goods of a year': (till) => till(charts.getChartsGoodsData, { ...span(365), pageQuantity: 1, pSizeQuantity: 10, pageAmount: 1, pSizeAmount: 10 }),
  'points of a month': (till) => till(charts.getChartsAddIntegralData, { ...span(30), page: 1, pSize: 10 }),
  'uses of a month': (till) => till(charts.getChartsDeductCountData, { ...span(30), page: 1, pSize: 10 }),
}

const requests = Object.entries(lists).map(([name, filter]): [string, Measured] => [name, {
  // A page of 0 stands for the middle one: 100,000 bills make 10,000 pages of 10, and it asks for
  // page 5,000.
  request: (till, bills) => till(invoice.getInvoiceList, { ...filter, page: filter.page === 0 ? Math.ceil(bills / 20) : 1, pSize: 10 }),
}])

await compareShops([1000, Number(process.env.BILLS || 100_000)], openShop, {
  ...Object.fromEntries(requests),
  ...Object.fromEntries(Object.entries(reports).map(([name, request]) => [name, { request }])),
})

/** They were made in the course of a year. */
async function openShop(bills: number, database: string) {
  const server = await startShop({ members: 1000, database })
  const { db } = server
  const now = Math.floor(Date.now() / 1000)
  const desk = { store: 1, account: { id: 1 }, now }
  const ledger = openLedger(db, desk)
  const members = db.sql.all`SELECT id FROM members WHERE status = 1`.map(({ id }) => ledger.member(id))
  const goods = db.sql.all`SELECT id, name FROM goods WHERE kind = 1`.map(({ id, name }) => ({ goods: Number(id), name: String(name) }))
  db.transaction(() => {
    for (let index = 0; index < bills; index++) {
      // Set before each booking in the object that the ledger was opened with. The dates rise
      // evenly: of 1,000 bills, the first lies a whole year back, number 500 half a year and the
      // last 31,536 seconds.
      desk.now = now - Math.round(year * (1 - index / bills))
      // Two bills in three have no member.
      const member = index % 3 ? undefined : members[index % members.length]
      const value = 10 + index % 50
      const payments = [{ key: ['wxPay', 'aliPay', 'cashPay', 'blankPay'][index % 4]!, value }]
      const lines = [{ ...goods[index % goods.length]!, quantity: 1, moved: 0, listPrice: value, price: value, total: value }]
      // Every fifth bill has no lines, and points only if there is a member. Index 15, for
      // example, is a `quickConsume` of 25 by a member, paid with `blankPay`, for 25 points.
      ledger.book(index % 5 ? { kind: 'consume', member, payments, lines } : { kind: 'quickConsume', member, payments, points: member && value })
    }
  })
  return server
}
