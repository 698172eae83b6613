/*
 * Gives the demo shop a past in passing things on. It first switches on two services and up to two
 * coupons, dated a month back, then lets members hand them round once a day for two weeks. Both go
 * through shared operations, which run at the time set on the desk.
 */
import { typeItem } from '#store/qvCoupon.ts'
import type { Kind } from '#store/zzyx.ts'
import { findRecord } from '../../kit/records.ts'
import type { Demo } from '../demo.ts'

export const transfers: Demo = {
  /** What members may pass on, and what some have. */
  history({ db, desk, at, random, shared, services, coupons, members }) {
    const [course, hours] = services
    const items: { pzc_type: Kind; pzc_bind_id: number; zzyxName: string }[] = [
      { pzc_type: 'count', pzc_bind_id: course!.goods, zzyxName: `${course!.name}（服务）` },
      { pzc_type: 'timing', pzc_bind_id: hours!.goods, zzyxName: `${hours!.name}（服务）` },
      ...coupons.slice(0, 2).map((pzc_bind_id) => {
        const { cou_title, cou_type } = findRecord(db, 'coupon', pzc_bind_id)!
        return { pzc_type: 'coupon' as const, pzc_bind_id, zzyxName: `${cou_title}（${typeItem[cou_type]}）` }
      }),
    ]
    desk.now = at(30, 9)
    for (const { pzc_type, pzc_bind_id } of items) shared('transferSwitch', { pzc_type, pzc_bind_id, pzc_status: 1 })

    const all = members().slice(0, 20)
    if (all.length < 2) return
    for (let daysAgo = 14; daysAgo > 0; daysAgo--) {
      desk.now = at(daysAgo, 11) + Math.floor(random() * 36_000)
      const giver = Math.floor(random() * all.length)
      // Takes the items in turn: with four of them, day 14 gets index 2 and day 13 index 1.
      const { pzc_type: pzr_type, zzyxName } = items[daysAgo % items.length]!
      // The receiver is the next in the ring, the first after the last, which needs the two
      // members checked for above.
      shared('transfer', { giver: all[giver]!, receiver: all[(giver + 1) % all.length]!, pzr_type, zzyxName })
    }
  },
}
