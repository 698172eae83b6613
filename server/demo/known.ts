/*
 * Opens three members under fixed card numbers. The first gets stored value, points, coupons and
 * three kinds of cards through the ledger, the second little more than a plate, and the third is
 * left new for storyOf to give her a past. All this is booked at once, and the desk's time is
 * moved by hand before it.
 */
import { NEVER } from '#shared/time.ts'
import { cardsIn, countOffer, timeOffer } from '../areas/cards/offers.ts'
import { saveMember } from '../areas/members/members.ts'
import type { Database } from '../kit/database.ts'
import type { Desk, Ledger } from '../ledger/ledger.ts'
import { deliveryVan, type Shop } from './shop.ts'

/** What the first known member shows at the counter to use her class. */
export const checkOffCard = '100010001000'

/**
 * What the known members and the regular's story work on. The desk is shared and changes: its time
 * at the moment of booking is what counts.
 */
export interface Stage {
  db: Database
  ledger: Ledger
  desk: Desk
  shop: Shop
}

/** Members of whom demonstrations and tests know what they have. Gives the one who will become a regular. */
export function openKnownMembers({ db, ledger, desk, shop, at, joined }: Stage & { at: (daysAgo: number) => number; joined: (member: number) => void }) {
  const open = (card: string, name: string, level: number) => {
    // The mobile number is made from the card: 10001 becomes 00001 and gives 19900000001.
    const id = saveMember(db, undefined, {
      mem_memberCardNum: card, mem_memberMobile: `199000${card.replace('1', '0')}`, mem_memberName: name, mem_memberRealName: name, mem_memberSex: '2', mem_memberStatus: 1,
      membercardlevel_id: level, mem_specifiedEndTime: NEVER,
    }, desk)
    joined(id)
    return id
  }
  const paid = (value: number) => [{ key: 'wxPay', value }]

  desk.now = at(60)
  const rich = open('10001', '沈清禾', shop.levels[2]!)
  const poor = open('10002', '陆一鸣', shop.levels[0]!)
  // Read anew for each booking, so that none starts from what she had before the last one.
  const member = () => ledger.member(rich)
  ledger.book({ kind: 'rechargeMoney', member: member(), payments: paid(500), money: [{ amount: 500, bought: true }], points: [{ amount: 2000, note: '充值赠送' }], growth: 2000, coupons: shop.coupons.slice(0, 2) })
  ledger.book({ kind: 'addGroupCount', member: member(), payments: paid(880), cards: cardsIn(countOffer(shop.countPackages[1]!), desk.now) })
  ledger.book({ kind: 'addGroupDuration', member: member(), payments: paid(398), cards: cardsIn(timeOffer(shop.timePackage), desk.now) })
  const [course] = shop.services
  ledger.book({
    kind: 'addCount', member: member(), payments: paid(528),
    cards: [{ unit: 'count', goods: course!.goods, name: course!.name, amount: 6, price: 88, ends: NEVER, limit: { period: 4, count: 2 } }],
  })
  db.sql.run`UPDATE accounts SET member = ${rich} WHERE id = 1`
  // The class card booked above, six uses for 528, is found by its limit of 2.
  db.sql.run`UPDATE cards SET code = ${checkOffCard} WHERE member = ${rich} AND limit_count = 2`
  saveMember(db, poor, { mem_license_plate: deliveryVan, mem_memberSex: '1' }, desk)

  // One day before the regular's story begins. She is opened last, since fillShop takes ids above
  // hers for the ordinary members.
  desk.now = at(301)
  return open('10003', '顾南枝', shop.levels[0]!)
}
