/*
 * Plays the customers of a demo shop: they join, buy, recharge, use cards and bring goods back,
 * and each event is booked through the ledger. The caller decides how often each happens and calls
 * settleLevels for the levels that growth has earned. All of them share the list of members who
 * joined here and the count of sales. Chance comes from the random function passed in, so a draw
 * that is added or moved shifts every later one.
 */
import { formatAmount } from '#shared/amount.ts'
import { NEVER } from '#shared/time.ts'
import { cardsIn, countOffer } from '../areas/cards/offers.ts'
import { saveMember } from '../areas/members/members.ts'
import { openingWith } from '../areas/openings/openings.ts'
import { totalOf } from '../ledger/amounts.ts'
import type { Line, Payment } from '../ledger/booking.ts'
import { stockOf } from '../ledger/stock.ts'
import { linesOf, returnedLines } from '../ledger/trade.ts'
import type { Sold } from './goods.ts'
import type { Stage } from './known.ts'
import { person } from './people.ts'

type Days = Stage & { random: () => number; joined: (member: number) => void; fillShelves: () => void }

/** What happens in the shop on any day, as the dice have it. */
export function customersOf({ db, ledger, desk, shop, random, joined, fillShelves }: Days) {
  const pick = <Item>(list: readonly Item[]) => list[Math.floor(random() * list.length)]!
  const present: number[] = []
  let sales = 0

  function join(index: number) {
    const { name, realName, sex } = person(random)
    const [birthdayMonth, birthdayDay] = [1 + Math.floor(random() * 12), 1 + Math.floor(random() * 28)]
    // One draw decides the status: 93 percent get 1, two percent each 2 and 3, the rest -1.
    // regular() passes over whoever hasn't 1.
    const fate = random()
    // The bought level is needed to save the member, but its bill needs her id, so the booking
    // follows below.
    const bought = random() < 0.1 ? openingWith(db, shop.yearCard, desk.now) : undefined
    const id = saveMember(db, undefined, {
      mem_memberCardNum: String(20_000_000 + index * 7 + 1),
      mem_memberMobile: `19900${String(100 + index).padStart(6, '0')}`,
      mem_memberName: name, mem_memberRealName: realName, mem_memberSex: sex,
      mem_memberStatus: fate < 0.93 ? 1 : fate < 0.95 ? 2 : fate < 0.97 ? 3 : -1,
      membercardlevel_id: bought?.level!.id ?? shop.levels[0], mem_specifiedEndTime: bought?.level!.ends ?? NEVER,
      mem_memberBirthdayType: '1', mem_memberBirthdayMonth: birthdayMonth, mem_memberBirthdayDay: birthdayDay,
    }, desk)
    if (bought) ledger.book({ kind: 'Paidreg', member: ledger.member(id), payments: pay(bought.due), ...bought.gifts })
    if (random() < 0.25) db.sql.run`INSERT INTO member_tags (member, tag) VALUES (${id}, ${pick(shop.tags)})`
    if (random() < 0.35) recharge(id)
    present.push(id)
    joined(id)
  }

  function recharge(id: number) {
    // Repeated rows are weights: 100 yuan comes up twice in six draws, 1000 once.
    const [paid, given, points] = pick([[100, 5, 0], [100, 5, 0], [300, 30, 300], [300, 30, 300], [500, 60, 500], [1000, 150, 1000]] as const)
    ledger.book({
      kind: 'rechargeMoney', member: ledger.member(id), payments: [{ key: pick(['wxPay', 'wxPay', 'aliPay', 'cashPay']), value: paid }],
      money: [{ amount: paid, bought: true }, { amount: given, note: '充值赠送' }], points: [{ amount: points, note: '充值赠送' }],
      coupons: paid < 300 ? [] : [shop.coupons[0]!],
    })
  }

  /** Some come more often than others. */
  function regular() {
    // The chance of a known member grows with their number: 31 percent with 60 of them, 62 percent
    // from 120 on. Otherwise the customer stays a stranger.
    if (random() > 0.62 * Math.min(present.length / 120, 1)) return
    // The power pulls towards the front of the list, so early members come more often: with 100
    // members a draw of 0.5 gives index 30, not 50.
    const member = ledger.member(present[Math.floor(random() ** 1.7 * present.length)])
    return member.status === 1 && member.ends > desk.now ? member : undefined
  }

  function buy() {
    const member = regular()
    if (member && random() < 0.05) return recharge(member.id)
    if (random() < 0.15) {
      const value = pick([12, 15, 16, 18, 20, 24, 28, 32, 36, 45])
      return void ledger.book({ kind: 'quickConsume', member, payments: pay(value, member), ...earned(value, member) })
    }
    // The set drops a ware drawn twice, so there may be fewer lines than drawn, and each ware has
    // one line to compare with its stock.
    const wares = new Set(Array.from({ length: pick([1, 1, 1, 2, 2, 3, 4]) }, popular))
    const lines = Array.from(wares, (ware) => line(ware, ware.type === '茶叶' ? 1 : pick([1, 1, 1, 1, 2, 2, 3])))
    if (lines.some(({ goods, specification, quantity }) => stockOf(db, desk.store, goods, specification) < quantity)) fillShelves()
    const due = totalOf(lines)
    const payments = pay(due, member)
    // Cash is handed over in full tens: for 43 yuan 50 is received and 7 returned. Other methods
    // leave both at 0.
    const cash = payments[0]!.key === 'cashPay' ? Math.ceil(due / 10) * 10 : 0
    const { id } = ledger.book({
      kind: 'consume', member, lines, payments, cashReceived: cash, cashReturned: cash && cash - due,
      ...earned(due, member),
    })
    sales++
    // Every 90th sale is undone; every 70th loses one piece if a stranger bought it. A sale that
    // is both, such as the 630th, is only undone.
    if (sales % 90 === 0) ledger.undo(id)
    else if (sales % 70 === 0 && !member) bringBack(id, payments[0]!.key)
  }

  function bringBack(sale: number, key: string) {
    // One piece of the first line goes back, and its money leaves by the method that paid for the
    // sale.
    const lines = returnedLines(db, sale, [{ id: linesOf(db, sale)[0]!.id, quantity: 1 }]).map((line) => ({ ...line, note: '买错了' }))
    ledger.book({ kind: 'returnGoods', origin: sale, lines, payments: [{ key, value: -lines[0]!.total }] })
  }

  /** With a card that still holds uses, or to buy one. */
  function comeForService() {
    const member = regular()
    if (!member) return buy()
    // A card with uses left is used up before another package is sold, and using it takes no
    // payment.
    const card = db.sql.get`SELECT id FROM cards WHERE member = ${member.id} AND unit = 'count' AND remaining > 0 AND ends > ${desk.now}`
    if (card) return void ledger.book({ kind: 'deductCount', member, cards: [{ card: Number(card.id), amount: -1 }] })
    const offer = pick(shop.countPackages)
    const value = Number(offer.grp_packagePrice)
    ledger.book({
      kind: 'addGroupCount', member, payments: pay(value, member), cards: cardsIn(countOffer(offer), desk.now), ...earned(value, member),
      data: { packages: [{ name: offer.grp_name, price: value, sets: 1, total: value }] },
    })
  }

  // Always a single payment, on which buy() relies when it looks at the first. Stored value is
  // taken only if it covers everything, and then three times in four.
  function pay(value: number, member?: { money: number }): Payment[] {
    if (member && member.money >= value && random() < 0.75) return [{ key: 'rechargePay', value }]
    return [{ key: pick(['wxPay', 'wxPay', 'wxPay', 'wxPay', 'aliPay', 'aliPay', 'aliPay', 'cashPay', 'wechatPersonalPay']), value }]
  }

  function earned(value: number, member?: object) {
    return member ? { points: [{ amount: value, note: '消费赠送' }], growth: value } : {}
  }

  function popular() {
    // A weighted draw: with weights 9 and 7, a draw of 10 leaves 1 after the first ware and falls
    // below zero at the second. The fallback catches a remainder from rounding.
    let left = random() * shop.wares.reduce((sum, ware) => sum + ware.popular, 0)
    return shop.wares.find((ware) => (left -= ware.popular) < 0) ?? shop.wares[0]!
  }

  function line({ goods, specification, name, sizeName, code, price, cost }: Sold, quantity: number): Line {
    return { goods, specification, name, specificationName: sizeName, code, quantity, listPrice: price, price, cost, total: formatAmount(price * quantity) }
  }

  /** Growth decides on the level, except for a level that was bought. */
  function settleLevels() {
    // The lower level must come first: growth of 2500 passes both steps and ends on the higher
    // one. The column holds hundredths, hence the factor of 100.
    for (const [level, growth] of [[shop.levels[1]!, 500], [shop.levels[2]!, 2000]] as const) {
      db.sql.run`UPDATE members SET level = ${level} WHERE growth >= ${growth * 100} AND level <> ${shop.levels[3]!} AND id IN (SELECT value FROM json_each(${JSON.stringify(present)}))`
    }
  }

  return { join, buy, comeForService, settleLevels }
}
