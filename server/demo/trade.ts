import { formatAmount } from '#shared/amount.ts'
import type { Line } from '../ledger/booking.ts'
import { stockOf } from '../ledger/stock.ts'
import { debtOf, linesOf, oldestFirst, returnedLines } from '../ledger/trade.ts'
import type { Stage } from './known.ts'

/** Buying, storing and selling on account. */
export function tradeOf({ db, ledger, desk, shop }: Stage) {
  const here = () => shop.partners[desk.store]!
  const held = (ware: Ware, depot?: number) => stockOf(db, desk.store, ware.goods, ware.specification, depot)
  const wanted = ({ popular }: Ware) => Math.round(popular * 16)

  /** At a rate of the list price, in percent. */
  function lineOf({ goods, specification, name, sizeName, code, cost }: Ware, { quantity, listPrice, rate = 100, ...rest }: Pick<Line, 'quantity' | 'listPrice' | 'depot' | 'target'> & { rate?: number; data?: object }): Line {
    return {
      goods, specification, name, specificationName: sizeName, code, cost, quantity, listPrice, price: formatAmount(listPrice * rate / 100),
      total: formatAmount(formatAmount(listPrice * quantity) * rate / 100), ...rest, data: { rate, ...rest.data },
    }
  }

  /** What two weeks need, so that it is there for one. What keeps is delivered to the back room. */
  function fillShelves() {
    const { suppliers, depots: [front, back] } = here()
    for (const { id, delivers } of suppliers) {
      const lines = shop.wares.filter((ware) => delivers.includes(ware.type) && held(ware) < wanted(ware)).map((ware) =>
        lineOf(ware, { quantity: wanted(ware) - held(ware), listPrice: ware.cost, depot: ['茶叶', '零食'].includes(ware.type) ? back : front }))
      if (!lines.length) continue
      const due = formatAmount(lines.reduce((sum, { total }) => sum + total, 0))
      // Pastry is paid on delivery, the rest only in part.
      ledger.book({ kind: 'erpIn', party: id, lines, paid: delivers.includes('糕点') ? due : Math.floor(due / 200) * 100, note: '每周补货' })
    }
    bringForward()
  }

  function bringForward() {
    const { depots: [front, back] } = here()
    const lines = shop.wares.filter((ware) => held(ware, front) < wanted(ware) / 2 && held(ware, back)).map((ware) => {
      const data = { from: held(ware, back), to: held(ware, front) }
      return lineOf(ware, { quantity: Math.ceil(data.from / 2), listPrice: ware.cost, depot: back, target: front, data })
    })
    if (lines.length) ledger.book({ kind: 'erpTurn', lines })
  }

  /** Orders of those who pay later, and what they and the store pay of earlier ones. */
  function settleWeek(week: number) {
    const { suppliers, customers, depots: [front] } = here()
    const customer = customers[week % customers.length]!
    const [tea, cake] = ['茉莉花茶', '绿豆糕'].map((name) => shop.wares.find((ware) => ware.name === name)!) as [Ware, Ware]
    const lines = [lineOf(tea, { quantity: 3, listPrice: tea.price, rate: 90 }), lineOf(cake, { quantity: 20, listPrice: cake.price, depot: front })]
    const sale = ledger.book({ kind: 'erpSale', party: customer, lines, paid: week % 2 ? 200 : 0, note: '送货上门' })

    if (week === 3) {
      const [, cakes] = linesOf(db, sale.id)
      const back = returnedLines(db, sale.id, [{ id: cakes!.id, quantity: 4 }])
      ledger.book({ kind: 'erpSaleReturn', party: customer, origin: sale.id, lines: back, note: '包装破损' })
    }
    if (week === 2) {
      for (const [party, kind] of [[suppliers[0]!.id, 'erpPayment'], [customers[0]!, 'erpRepayment']] as const) {
        const due = debtOf(db, party, 0)
        const settles = oldestFirst(db, party, due)
        if (due) ledger.book({ kind, party, due, ruleDiscount: formatAmount(due * 0.02), paid: formatAmount(due - formatAmount(due * 0.02)), settles, data: { rate: 98 } })
      }
    }
    if (week === 1) returnToSupplier(suppliers[2]!.id)
    if (week === 0) countTea()
  }

  function returnToSupplier(party: number) {
    const { id } = db.sql.get`SELECT id FROM documents WHERE party = ${party} AND kind = 'erpIn' ORDER BY id`!
    const [first] = linesOf(db, Number(id))
    const { id: back } = ledger.book({ kind: 'erpOut', party, origin: Number(id), lines: returnedLines(db, Number(id), [{ id: first!.id, quantity: 2 }]), note: '受潮' })
    ledger.clear(back)
  }

  function countTea() {
    const { depots: [front] } = here()
    const lines = shop.wares.filter(({ type }) => type === '茶叶').map((ware, index) => {
      const data = { type: index ? '6' : '2', all: held(ware), before: held(ware, front) }
      return { ...lineOf(ware, { quantity: Math.max(data.before - (index ? 0 : 1), 0), listPrice: ware.cost, depot: front, data }), note: index ? '' : '拆包试饮' }
    })
    ledger.book({ kind: 'erpCheck', lines })
  }

  return { fillShelves, settleWeek }
}

type Ware = Stage['shop']['wares'][number]
