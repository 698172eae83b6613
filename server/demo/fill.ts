/*
 * Fills an empty shop inside one transaction. First the shop and the known members are made at
 * once; then joins, deliveries, weekly trade and purchases are only gathered as events, each with
 * a time and a store. The events are sorted by time and run one after another, with the desk set
 * to that time and store before each. Ledger, trade and customers were all handed that same desk
 * object, so it is changed and never replaced. The dice start from a fixed seed, so adding or
 * moving a draw changes whatever is drawn after it.
 */
import type { Database } from '../kit/database.ts'
import { startOfDay } from '../kit/times.ts'
import { writerTo } from '../kit/writer.ts'
import { openLedger, type Desk } from '../ledger/ledger.ts'
import { customersOf } from './customers.ts'
import { dice } from './dice.ts'
import { openKnownMembers } from './known.ts'
import { storyOf } from './regular.ts'
import { openShop } from './shop.ts'
import { subjectsOf } from './subjects.ts'
import { tradeOf } from './trade.ts'

export { checkOffCard } from './known.ts'
export { demoAccount } from './shop.ts'

const day = 86400
const weeks = 5

/** Opens a shop that has been busy for some weeks, up to this moment. */
export function fillShop(db: Database, { password, members = 400, now = Math.floor(Date.now() / 1000) }: { password: string; members?: number; now?: number }) {
  db.transaction(() => {
    const desk: Desk = { store: 1, account: { id: 1 }, now }
    const write = writerTo(db, desk)
    const shop = openShop(write, password)
    const random = dice(20240520)
    const ledger = openLedger(db, desk)
    // Goes back in steps of 86400 seconds but aims at noon before taking the start of the day, so
    // that a day of 23 or 25 hours in between can't lead to the wrong date.
    const midnight = (daysAgo: number) => startOfDay(startOfDay(now) - daysAgo * day + day / 2)
    const at = (daysAgo: number, hour: number) => midnight(daysAgo) + hour * 3600
    const known = (card: string) => Number(db.sql.get`SELECT id FROM members WHERE card = ${card}`!.id)
    // Leaves out the known members by asking for ids above that of card 10003, which therefore has
    // to be opened before this is called.
    const present = () => db.sql.all`SELECT id FROM members WHERE status = 1 AND ends > ${now} AND id > ${known('10003')}`.map(({ id }) => Number(id))
    let all: number[] | undefined
    // The list is read on the first call to members and then kept, so a call before the joins have
    // run would fix it too short.
    const subjects = subjectsOf({ ...write, ...shop, desk, ledger, at, known, members: () => all ??= present() })
    const joined = (member: number) => subjects('join', member)
    const trade = tradeOf({ db, ledger, desk, shop })
    const customers = customersOf({ db, ledger, desk, shop, random, joined, fillShelves: trade.fillShelves })

    const events: { at: number; store: number; happen: () => void }[] = []
    const busyTime = (daysAgo: number) => daysAgo ? midnight(daysAgo) + rushHour() : today()

    /** Noon, tea time and the evening are busy. */
    function rushHour() {
      // Tea time is listed twice and so comes up two times in five. The three dice less 1.5 lie
      // between -1.5 and 1.5, mostly near 0: around noon that is 12.4 give or take 1.47 hours.
      const [middle, spread] = ([[12.4, 0.7], [15.6, 1.1], [15.6, 1.1], [19.2, 0.9], [14, 3.2]] as const)[Math.floor(random() * 5)]!
      const hour = middle + (random() + random() + random() - 1.5) * spread * 1.4
      return Math.round(Math.min(Math.max(hour, 9.6), 21.8) * 3600)
    }

    /** However early it is, the day has begun. */
    function today() {
      // At 14:00 the day began at 9:36, at 8:00 it began at 5:00, and at 1:00 it began at
      // midnight.
      const opening = Math.min(midnight(0) + 9.6 * 3600, Math.max(midnight(0), now - 3 * 3600))
      return Math.floor(opening + random() * (now - opening))
    }

    subjects('open')
    const regular = openKnownMembers({ db, ledger, desk, shop, joined, at: (daysAgo) => at(daysAgo, 15.3) })
    for (const { daysAgo, happen } of storyOf(regular, { db, ledger, desk, shop })) events.push({ at: at(daysAgo, 16.2), store: 1, happen })

    for (let index = 0; index < members; index++) {
      // A few today, more of them lately than long ago.
      const daysAgo = index < 3 ? 0 : 1 + Math.floor(random() ** 1.6 * 500)
      events.push({ at: busyTime(daysAgo), store: random() < 0.65 ? 1 : 2, happen: () => customers.join(index) })
    }
    for (let daysAgo = weeks * 7; daysAgo >= 0; daysAgo--) {
      const weekday = new Date(midnight(daysAgo) * 1000).getDay()
      const weekend = [0, 6].includes(weekday)
      for (const store of shop.stores) {
        // The shelves are filled on the first day whatever weekday it is, as there are sales from
        // then on. Nine o'clock comes before the earliest purchase of a past day, at 9:36.
        if (daysAgo === weeks * 7 || (daysAgo && weekday === 1)) events.push({ at: at(daysAgo, 9), store, happen: trade.fillShelves })
        if (daysAgo && weekday === 3) events.push({ at: at(daysAgo, 9), store, happen: () => trade.tradeWeek(Math.ceil(daysAgo / 7)) })
        const customersPerDay = Math.round((store === 1 ? 44 : 26) * (weekend ? 1.5 : 1) * (0.85 + random() * 0.3))
        // The share of today's customers who have come by now: at 15:30 it is 6 of 12 hours, so
        // 0.5, and early in the morning still 0.2.
        const sofar = daysAgo ? 1 : Math.min(Math.max((now - midnight(0) - 9.5 * 3600) / (12 * 3600), 0.2), 1)
        for (let count = 0; count < customersPerDay * sofar; count++) {
          events.push({ at: busyTime(daysAgo), store, happen: random() < 0.06 ? customers.comeForService : customers.buy })
        }
      }
    }
    for (const { at, store, happen } of events.toSorted((a, b) => a.at - b.at)) {
      desk.now = at
      desk.store = store
      happen()
    }
    customers.settleLevels()
    for (const store of shop.stores) {
      desk.store = store
      trade.watchShelves()
    }
    // The last event left the desk in its own time and store, so both are put back before the
    // history is written.
    Object.assign(desk, { store: 1, now })
    subjects('history')
    // As the index would be in time: made at once, it is in many pieces.
    db.sql.run`INSERT INTO member_pieces (member_pieces) VALUES ('optimize')`
  })
}
