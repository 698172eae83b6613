import { typeItem, type Coupon, type IssuedCoupon } from '#store/qvCoupon.ts'
import type { Database, Row } from '../../kit/database.ts'
import { picture } from '../../kit/pictures.ts'
import { findRecord } from '../../kit/records.ts'
import { termsOf } from '../../ledger/coupons.ts'

/** A coupon that was given out, as the pages about it read it. Unless used, it has expired (4) at its end. */
export function heldCoupon(db: Database, row: Row, now: number): Omit<IssuedCoupon, 'member'> {
  const found = findRecord(db, 'coupon', row.coupon)
  const coupon = (found && { ...found, logoImage: picture(db, found.cou_logo), ...termsOf(row) }) as Coupon
  return {
    id: row.id,
    cmd_verificationCode: row.code,
    cmd_status: row.state < 3 && row.ends <= now ? 4 : row.state,
    cmd_memberreceivetime: row.received,
    cmd_memberusetime: row.used,
    cmd_activityendtime: row.ends,
    cmd_type_name: typeItem[Number(coupon?.cou_type)] ?? row.name,
    created_at: row.created,
    coupon,
  }
}

/** Whether nobody can use it any more. One that counts from its receipt never ends. */
export const hasEnded = ({ cou_dateType, cou_endTime }: Coupon, now: number) => Number(cou_dateType) === 1 && Number(cou_endTime) <= now
