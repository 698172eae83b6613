import * as reserve from '#store/reserve.ts'
import { putIn, rowsIn } from '../../checkout/carts.ts'
import { serve, type Context } from '../../http/serve.ts'
import { addRecord, changeRecord, findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { codeOf } from '../../ledger/kinds.ts'
import { cartNamed } from '../counter/consume.ts'
import { articleOf } from '../goods/articles.ts'
import type { Chosen } from '../goods/charged.ts'
import { findBooking, type Booking } from './bookings.ts'

/** The order waits among the held ones until it is paid for, whoever takes it up. What was booked since it was last sent comes along. */
serve(reserve.takeToTill, ({ id }, context) => {
  const { db, store } = context
  const booking = findBooking(id, context)
  if (booking.bill) refuse('该预约已结账')
  const order = findRecord(db, 'heldOrder', booking.held, store) ?? orderFor(booking, context)
  const cart = cartNamed(order.id, 0, context)
  const there = rowsIn<Chosen>(cart, context).map(({ data }) => data.goods)
  for (const { id: goods } of booking.goods) {
    if (!there.includes(goods) && articleOf(db, goods, 0)) putIn<Chosen>(cart, { goods, specification: 0, quantity: 1 }, context)
  }
  if (!rowsIn(cart, context).length) refuse('预约的项目已被删除，请直接在收银台选择')
  return order
})

function orderFor({ id, name, member }: Booking, { db, store, now, ledger }: Context) {
  const order = addRecord(db, 'heldOrder', {}, { store, now })
  changeRecord(db, 'heldOrder', {
    id: order, chu_hangUpCode: codeOf(db, { kind: 'consumeHangUp', id: order, store, now }), chu_hangUpNote: `${name}的预约`,
    member_id: member, chu_memberName: member && ledger.member(member).name || '非会员',
  })
  db.sql.run`UPDATE bookings SET held = ${order} WHERE id = ${id}`
  return findRecord(db, 'heldOrder', order)!
}
