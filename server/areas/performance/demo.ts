/*
 * Fills the demo shop with staff rewards. `open` gives each store its settings and labels, `join`
 * now and then rewards somebody for a new member's card, and `history` books five weeks of
 * services and settles a part of them. The labels have to be there before `history` runs, because
 * `serveCustomer` picks a label first and takes both the service and the staff member from it.
 */
import { earningScenes } from '../../checkout/scenes.ts'
import { recordsOf } from '../../kit/records.ts'
import { startOfDay } from '../../kit/times.ts'
import type { Demo, DemoShop } from '../demo.ts'
import { settlePeriod } from './settlements.ts'

/**
 * Mode '2' reads the percentage and mode '1' the fixed amount, so two pieces under the label with
 * '15' earn 30.
 */
const labels = [
  { prl_label_name: '茶艺与舒缓提成', position: '茶艺师', goods: ['茶艺体验课', '肩颈舒缓'], prl_mode: '2', prl_label_price: '', prl_label_proportion: '10' },
  { prl_label_name: '手工课奖励', position: '点心师', goods: ['手工点心课'], prl_mode: '1', prl_label_price: '15', prl_label_proportion: '' },
  { prl_label_name: '茶叶推荐奖励', position: '收银员', goods: ['白牡丹', '武夷岩茶'], prl_mode: '1', prl_label_price: '6', prl_label_proportion: '' },
]

export const performance: Demo = {
  open({ db, stores, ownTo, wares, services }) {
    const positions = recordsOf(db, 'position')
    for (const store of stores) {
      ownTo(store, 'rewardSettings', { mrc_status: '1', mrc_open_serve: earningScenes().map(({ value }) => value), mrc_timing_convert: '30' })
      for (const { position, goods, ...label } of labels) {
        // Each label's position has to exist by now; a name that isn't found throws here.
        const staff = recordsOf(db, 'staff', store, { position_id: positions.find(({ prp_name }) => prp_name === position)!.id }).map(({ id }) => id)
        const sold = [...wares, ...services].filter(({ name }) => goods.includes(name)).map((each) => each.goods)
        ownTo(store, 'rewardLabel', { ...label, staff, goods: [...new Set(sold)] })
      }
    }
  },

  join({ db, desk, ledger, random }, member) {
    if (random() > 0.3) return
    const staff = recordsOf(db, 'staff', desk.store)
    const earner = staff[Math.floor(random() * staff.length)]!
    ledger.earn({ scheme: 'card', earner: earner.id, member, amount: Number(recordsOf(db, 'position').find(({ id }) => id === earner.position_id)!.prp_open_card_reward) })
  },

  history(shop) {
    const { db, desk, stores, at } = shop
    for (const store of stores) {
      desk.store = store
      // Three services on each of 35 days make 105 bills for a store, each moved by up to two
      // hours.
      for (let daysAgo = 35; daysAgo > 0; daysAgo--) for (const hour of [11, 15, 18]) serveCustomer(shop, at(daysAgo, hour))
    }
    // `serveCustomer` has moved the clock, and a settlement closes nothing after it. Set past the
    // end of the period, it lets the whole period be closed. The first store's last seven days
    // stay open.
    Object.assign(desk, { store: stores[0], now: at(7, 20) })
    const position = recordsOf(db, 'position').find(({ prp_name }) => prp_name === '茶艺师')!.id
    settlePeriod({ position, start: startOfDay(at(35, 12)), end: startOfDay(at(7, 12)) - 1 }, { db, desk })
  },
}

/** A service of the tea room, by one of those who offer it. */
function serveCustomer({ db, desk, ledger, members, random, services }: DemoShop, now: number) {
  const pick = <Item>(list: Item[]) => list[Math.floor(random() * list.length)]
  // A label that covers no service is left out, as the next pick would find nothing for it.
  const label = pick(recordsOf(db, 'rewardLabel', desk.store).filter(({ goods }) => services.some((each) => goods!.includes(each.goods))))!
  const { goods, specification, name, code, cost, price } = pick(services.filter((each) => label.goods!.includes(each.goods)))!
  const guest = random() < 0.7 && pick(members())
  desk.now = now + Math.floor(random() * 7200)
  // A guest who became a member only after this moment is booked without membership.
  const member = guest && db.sql.get`SELECT id FROM members WHERE id = ${guest} AND created <= ${desk.now}`
  ledger.book({
    kind: 'consume', staff: pick(label.staff!), member: member ? ledger.member(member.id) : undefined, payments: [{ key: pick(['wxPay', 'aliPay', 'cashPay'])!, value: price }],
    lines: [{ goods, specification, name, code, cost, quantity: 1, moved: 0, listPrice: price, price, total: price }],
  })
}
