/*
 * Places the demo orders of the last weeks and moves each one along until it has the state listed
 * for it. It goes through the same functions as real orders, `orderInMall`, `payOrder` and
 * `moveOrder`, and for that sets the store and the time of the shared `desk` before each step.
 * Each row of `orders` is played once for each store and mall, provided that some member can
 * afford it. At the end the desk is put back, and one more order is left unpaid in each mall.
 */
import { malls, type MallName, type MallOrderDetail, type OrderState } from '#store/mall.ts'
import { recordsOf } from '../../kit/records.ts'
import { dateTime } from '../../kit/times.ts'
import { stockOf } from '../../ledger/stock.ts'
import type { DemoShop } from '../demo.ts'
import { moveOrder, orderInMall, payOrder } from './orders.ts'

/** When something was ordered in each mall of each store, how far it has got, and whether the member fetches it herself. */
const orders: [daysAgo: number, state: OrderState, collected?: 'collected'][] = [
  [27, 6], [25, 6, 'collected'], [22, 7], [20, 6], [17, -1], [14, 6, 'collected'], [11, 5], [9, 5, 'collected'], [6, 7, 'collected'],
  [4, 4], [3, 4, 'collected'], [2, 4, 'collected'], [2, 3], [1, 3, 'collected'], [1, 3], [1, 2, 'collected'], [1, 2], [1, 1],
]

/** The points that are enough for whatever a member orders. */
const saved = { jfmall: 900, wxmall: 200 }

/** How an order gets to each state. */
const ways: Partial<Record<OrderState, OrderState[]>> = { 3: [3], 4: [3, 4], 5: [3, 4, 5], 6: [3, 4, 5, 6], 7: [7], [-1]: [3, 4, 5, 6, -1] }

const houses = [
  ['西湖区', '文二路188号听松公寓3幢1单元502室'], ['余杭区', '良渚街道春漾里18号'], ['上城区', '河坊街27号二楼'], ['拱墅区', '小河直街66号，放门卫即可'],
] as const

const opinions = ['包装很仔细，茶香扑鼻，还会再来。', '点心到手还是酥的。', '比预计晚了一天，东西没有问题。']

/** What members have ordered in the last weeks. */
export function orderSoFar({ db, desk, ledger, at, random, stores, wares, members, known }: DemoShop) {
  // Kept aside because `desk.now` is moved about below. It is the limit for the steps of an order
  // and the time restored at the end.
  const { now } = desk
  const pick = <Item>(list: readonly Item[]) => list[Math.floor(random() * list.length)]!
  // Copies the desk as it stands, so this has to be called anew after each change of store or
  // time; a context made earlier would keep the old ones.
  const place = () => ({ db, ledger, ...desk })

  // Offers entries that are on sale, in sizes of which the current store has more than 5. The
  // points mall gives one piece of one article. In the other mall two picks are made, and the
  // `Set` drops the second if it is the same object, so an order has one or two lines.
  function choose(mall: MallName) {
    const entries = recordsOf(db, `${mall}Goods`).filter(({ jg_status }) => Number(jg_status) === 1)
    const offered = entries.flatMap((entry) => wares
      .filter(({ goods, specification }) => goods === Number(entry.goods_id) && stockOf(db, desk.store, goods, specification) > 5)
      .map(({ specification }) => ({ entry: entry.id, specification })))
    if (mall === 'jfmall') return [{ ...pick(offered), quantity: 1 }]
    return [...new Set([pick(offered), pick(offered)])].map((each) => ({ ...each, quantity: random() < 0.7 ? 1 : 2 }))
  }

  function order(mall: MallName, member: number, isCollected: boolean) {
    const { called, phone } = db.sql.get`SELECT called, phone FROM members WHERE id = ${member}` as { called: string; phone: string }
    const [district, ma_address] = pick(houses)
    const [first, ...others] = choose(mall)
    // Freight is put on the first line only, and never on an order that is collected: about four
    // in ten delivered orders pay 8. Pickup is set for 26 hours after the order.
    return orderInMall(mall, {
      member,
      goods: [{ ...first!, freight: !isCollected && random() < 0.4 ? 8 : 0 }, ...others],
      ...(isCollected
        ? { collected: { jo_name: called, jo_mobile: phone, jo_pickup_time: desk.now + 26 * 3600 } }
        : { address: { ma_name: called, ma_telephone: phone, province: '浙江省', city: '杭州市', district, ma_address } }),
    }, place())
  }

  /** What comes with a move. */
  function comingWith(state: OrderState, isCollected: boolean): Partial<MallOrderDetail> {
    if (state === 4 && !isCollected) {
      // Times count from the moment of the move, and the latest event stands first. The courier
      // number has 13 digits after `SF`, as it lies between 1e12 and 9e12.
      const time = (hours: number) => dateTime(desk.now + hours * 3600)
      return {
        orderLogistics: {
          jol_courier_number: `SF${Math.floor(1e12 + random() * 8e12)}`, jol_courier_company: '顺丰速递',
          jol_content: [{ status: '快件已到达杭州转运中心', time: time(3) }, { status: '顺丰速递已收取快件', time: time(1) }],
        },
      }
    }
    if (state !== 6) return {}
    // Gives 4 or 5 stars, or 3 if `random()` returns exactly 0.
    const stars = () => 3 + Math.ceil(random() * 2)
    return { evaluation: { id: 1, je_package_evaluation: stars(), je_speed_evaluation: stars(), je_steward_evaluation: 5, je_overall_evaluation: pick(opinions) } }
  }

  const guests = new Set(members())
  for (const [daysAgo, state, collected] of orders) {
    for (const store of stores) {
      for (const mall of Object.keys(malls) as MallName[]) {
        desk.store = store
        desk.now = at(daysAgo, 9) + Math.floor(random() * 5 * 3600)
        // A buyer must have joined before the order and have enough for whatever `choose` picks:
        // at least 900 or 200 points by mall, and 100 in money. The columns hold hundredths, hence
        // the factors.
        const buyers = db.sql.all`SELECT id FROM members WHERE created < ${desk.now} AND points >= ${saved[mall] * 100} AND money >= ${100 * 100} ORDER BY id`
          .map(({ id }) => Number(id)).filter((id) => guests.has(id))
        // With nobody to buy, this order is left out and the others go on.
        if (!buyers.length) continue
        const id = order(mall, pick(buyers), Boolean(collected))
        // State 1 is an order not yet paid. State 2 is reached by paying alone, as `ways` has no
        // steps for it.
        if (state === 1) continue
        payOrder(id, place())
        for (const next of ways[state] ?? []) {
          // Each step comes up to 20 hours after the one before, but not later than the present,
          // so the last steps of a recent order may share one time.
          desk.now = Math.min(desk.now + Math.ceil(random() * 20 * 3600), now)
          moveOrder(id, next, place(), comingWith(next, Boolean(collected)))
        }
      }
    }
  }
  // `desk` belongs to the caller, so it must not stay at the store and time of the last order. The
  // orders below are placed with these values, too.
  Object.assign(desk, { store: stores[0], now })
  for (const mall of Object.keys(malls) as MallName[]) order(mall, known('10003'), false)
}
