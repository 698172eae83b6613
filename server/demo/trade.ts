/*
 * Plays the trade of a demo store through the ledger: purchases, moves from the back room to the
 * front, a weekly sale on account, and in the last four weeks also returns, payments and a stock
 * count. It books for the store that `desk.store` names at the time of the call. Stock and debts
 * are read from the database before they are used, so the order of the calls decides quantities
 * and amounts.
 */
import { formatAmount } from '#shared/amount.ts'
import { setLimits } from '../areas/depots/stock.ts'
import { totalOf } from '../ledger/amounts.ts'
import type { Line } from '../ledger/booking.ts'
import { stockOf } from '../ledger/stock.ts'
import { debtOf, linesOf, oldestFirst, returnedLines } from '../ledger/trade.ts'
import type { Sold } from './goods.ts'
import type { Stage } from './known.ts'

/**
 * Compared with a ware's type, both for delivery to the back room and for the limits in
 * `watchShelves`.
 */
const keeps = ['茶叶', '零食']

/** Buying, storing and selling on account. */
export function tradeOf({ db, ledger, desk, shop }: Stage) {
  // Looked up at each call, because the desk may stand for another store by then.
  const here = () => shop.parties[desk.store]!
  const held = ({ goods, specification }: Sold, depot?: number) => stockOf(db, desk.store, goods, specification, depot)
  /** What two weeks need, so that it is there for one. */
  const wanted = ({ popular }: Sold) => Math.round(popular * 16)

  /** The rate is what of the price is charged, in percent. */
  function lineOf({ goods, specification, name, sizeName, code, cost }: Sold, quantity: number, listPrice: number, rate: number, more: Partial<Line> = {}): Line {
    // Three pieces at 20 with a rate of 90 give a price of 18 and a total of 54. The total starts
    // from the list price, not from the formatted single price, so that a rounded price isn't
    // multiplied. Fields in `more` win over those worked out here, but its `data` is merged, which
    // keeps the rate.
    return {
      goods, specification, name, specificationName: sizeName, code, cost, quantity, listPrice, price: formatAmount(listPrice * rate / 100),
      total: formatAmount(formatAmount(listPrice * quantity) * rate / 100), ...more, data: { rate, ...more.data },
    }
  }

  /** Buys what is missing. What keeps is delivered to the back room. */
  function fillShelves() {
    const { front, back, suppliers } = here()
    for (const { id, delivers, rate, onDelivery } of suppliers) {
      // Stock is read anew for each supplier, so what an earlier one has just delivered isn't
      // bought twice. With 32 wanted and 10 held, 22 are ordered.
      const missing = shop.wares.filter((ware) => delivers.includes(ware.type) && held(ware) < wanted(ware))
      if (!missing.length) continue
      const lines = missing.map((ware) => lineOf(ware, wanted(ware) - held(ware), ware.cost, 100, { depot: keeps.includes(ware.type) ? back : front }))
      const subtotal = totalOf(lines)
      const ruleDiscount = formatAmount(subtotal * (100 - rate) / 100)
      const due = formatAmount(subtotal - ruleDiscount)
      // A subtotal of 1000 at a rate of 95 leaves 950 due. Without payment on delivery about half
      // is paid, down to a full hundred: 400 here, and nothing below 200. The rest stays as debt.
      ledger.book({ kind: 'erpIn', party: id, lines, ruleDiscount, paid: onDelivery ? due : Math.floor(due / 200) * 100, data: { rate }, note: '每周补货' })
    }
    // Comes after the purchases, so that goods just put in the back room can move on.
    bringForward()
  }

  function bringForward() {
    const { front, back } = here()
    // A ware moves when the front has less than half of what is wanted and the back has some. Of 7
    // in the back 4 go, and a single one goes too. `from` and `to` record both stocks before the
    // move.
    const lines = shop.wares.filter((ware) => held(ware, front) < wanted(ware) / 2 && held(ware, back)).map((ware) => {
      const before = { from: held(ware, back), to: held(ware, front) }
      return lineOf(ware, Math.ceil(before.from / 2), ware.cost, 100, { depot: back, target: front, data: before })
    })
    if (lines.length) ledger.book({ kind: 'erpTurn', lines })
  }

  /** An order on account every week, and once in a while what else happens between traders. */
  function tradeWeek(weeksAgo: number) {
    const { customers } = here()
    const party = customers[weeksAgo % customers.length]!
    const [tea, cake] = ['茉莉花茶', '绿豆糕'].map((name) => shop.wares.find((ware) => ware.name === name)!) as [Sold, Sold]
    // The limits are the quantities sold below; change them together.
    if (held(tea) < 3 || held(cake) < 20) fillShelves()
    const lines = [lineOf(tea, 3, tea.price, 90), lineOf(cake, 20, cake.price, 100)]
    // Odd weeks pay 200 at once, even weeks nothing, which leaves debts for `payDebts` and
    // `payOnAccount` to settle.
    const { id } = ledger.book({ kind: 'erpSale', party, lines, paid: weeksAgo % 2 ? 200 : 0, data: { rate: 100 }, note: '送货上门' })
    if (weeksAgo === 4) takeBack('erpSaleReturn', party, id, '包装破损')
    if (weeksAgo === 3) payDebts()
    if (weeksAgo === 2) returnPastry()
    if (weeksAgo === 1) {
      countTea()
      payOnAccount()
    }
  }

  function takeBack(kind: 'erpOut' | 'erpSaleReturn', party: number, origin: number, note: string) {
    // One piece of the document's last line goes back, so the origin must have at least one line.
    const last = linesOf(db, origin).at(-1)!
    return ledger.book({ kind, party, origin, lines: returnedLines(db, origin, [{ id: last.id, quantity: 1 }]), note }).id
  }

  function payDebts() {
    const { suppliers, customers } = here()
    for (const [kind, party] of [['erpPayment', suppliers[0]!.id], ...customers.map((id) => ['erpRepayment', id] as const)] as const) {
      // A debt of 500 is settled with 490 in money and a discount of 10, while `settles` is worked
      // out for the full 500. A party that owes nothing gets no document.
      const due = debtOf(db, party, 0)
      const ruleDiscount = formatAmount(due * 0.02)
      if (due) ledger.book({ kind, party, due, ruleDiscount, paid: formatAmount(due - ruleDiscount), settles: oldestFirst(db, party, due), data: { rate: 98, type: 1 } })
    }
  }

  /** Money for no document in particular. */
  function payOnAccount() {
    const { suppliers, customers } = here()
    // Needs at least one supplier and three customers. Only the customer's money is set against
    // documents, oldest first.
    const [supplier, customer] = [suppliers.at(-1)!.id, customers[2]!]
    ledger.book({ kind: 'erpPayment', party: supplier, due: 60, paid: 60, note: '冷链运费', data: { rate: 100, type: 2 } })
    ledger.book({ kind: 'erpRepayment', party: customer, due: 200, paid: 200, settles: oldestFirst(db, customer, 200), note: '微信转账', data: { rate: 100, type: 2 } })
  }

  function returnPastry() {
    const party = here().suppliers.find(({ onDelivery }) => onDelivery)!.id
    // The latest purchase from the first supplier that is paid on delivery. One must have been
    // booked, so the shelves have to be filled before this.
    const bought = db.sql.get`SELECT id FROM documents WHERE party = ${party} AND kind = 'erpIn' ORDER BY id DESC`!
    ledger.clear(takeBack('erpOut', party, Number(bought.id), '运输破损'))
  }

  /** One tin was opened for tasting. */
  function countTea() {
    const { front } = here()
    // The first tea at the front is counted one short, 11 instead of 12, and the others just as
    // they are. `all` covers the whole store, `before` the front only.
    const lines = shop.wares.filter((ware) => ware.type === '茶叶' && held(ware, front)).map((ware, index) => {
      const before = held(ware, front)
      const data = { type: index ? 6 : 2, all: held(ware), before }
      return lineOf(ware, index ? before : before - 1, ware.cost, 100, { depot: front, data, note: index ? '' : '拆罐试饮' })
    })
    ledger.book({ kind: 'erpCheck', lines })
  }

  /** Tea should never run out. Of the last in the list there is too little for the weekend. */
  function watchShelves() {
    const watched = shop.wares.filter(({ type }) => keeps.includes(type))
    // The last ware's floor lies above its present stock: with 7 held it is 17. Later bookings
    // would shift that, so call this once trading is done.
    for (const ware of watched) setLimits(db, desk.store, ware, { floor: ware === watched.at(-1) ? Math.ceil(held(ware)) + 10 : 2 })
  }

  return { fillShelves, tradeWeek, watchShelves }
}
