import * as reserve from '#store/reserve.ts'
import { putIn, rowsIn } from '../../checkout/carts.ts'
import { serve } from '../../http/serve.ts'
import { addRecord, changeRecord, findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { codeOf } from '../../ledger/kinds.ts'
import { cartNamed } from '../counter/consume.ts'
import { articleOf } from '../goods/articles.ts'
import { findBooking } from './bookings.ts'

/** The order waits among the held ones until it is paid for, whoever takes it up. */
serve(reserve.takeToTill, ({ id }, context) => {
  const { db, store, now, ledger } = context
  const { held, bill, name, member, goods } = findBooking(id, context)
  if (bill) refuse('该预约已结账')
  const known = findRecord(db, 'heldOrder', held, store)
  if (known && rowsIn(cartNamed(known.id, 0, context), context).length) return known

  const ordered = goods.filter((each) => articleOf(db, each.id, 0))
  if (!ordered.length) refuse('预约的项目已被删除，请直接在收银台选择')
  const customer = member ? ledger.member(member) : undefined
  const order = known?.id ?? addRecord(db, 'heldOrder', {}, { store, now })
  changeRecord(db, 'heldOrder', {
    id: order, chu_hangUpCode: codeOf(db, { kind: 'consumeHangUp', id: order, store, now }), chu_hangUpNote: `${name}的预约`,
    member_id: member, chu_memberName: customer?.name || '非会员',
  })
  for (const each of ordered) putIn(cartNamed(order, 0, context), { goods: each.id, specification: 0, quantity: 1 }, context)
  db.sql.run`UPDATE bookings SET held = ${order} WHERE id = ${id}`
  return findRecord(db, 'heldOrder', order)!
})
