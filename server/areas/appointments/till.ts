import * as reserve from '#store/reserve.ts'
import { dropRows, idsOf, putIn, rowsIn } from '../../checkout/carts.ts'
import { serve, type Context } from '../../http/serve.ts'
import { whole } from '../../kit/input.ts'
import { addRecord, changeRecord, findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { codeOf } from '../../ledger/kinds.ts'
import { cartNamed, endWhenEmpty } from '../counter/consume.ts'
import { articleOf } from '../goods/articles.ts'
import type { Chosen } from '../goods/charged.ts'
import { findBooking, moveBooking, type Booking } from './bookings.ts'

type Wanted = Pick<Booking, 'name' | 'member' | 'goods'>

const orderOf = ({ held }: Booking, { db, store }: Context) => findRecord(db, 'heldOrder', held, store)

/** The order waits among the held ones until it is paid for, whoever takes it up. */
serve(reserve.takeToTill, ({ id, again }, context) => {
  const booking = findBooking(id, context)
  if (booking.bill) refuse('该预约已结账')
  const held = orderOf(booking, context)
  if (held && again) return held
  const order = held ?? makeOrder(booking, context)
  // Also when all of it was taken out at a till.
  if (!rowsIn(cartNamed(order.id, 0, context), context).length && !putBooked(order.id, booking.goods, context)) refuse('预约的项目已被删除，请直接在收银台选择')
  return order
})

function makeOrder(booking: Booking, context: Context) {
  const { db, store, now } = context
  const id = addRecord(db, 'heldOrder', {}, { store, now })
  changeRecord(db, 'heldOrder', { id, chu_hangUpCode: codeOf(db, { kind: 'consumeHangUp', id, store, now }), ...holderOf(booking, context) })
  db.sql.run`UPDATE bookings SET held = ${id} WHERE id = ${booking.id}`
  return findRecord(db, 'heldOrder', id)!
}

const holderOf = ({ name, member }: Wanted, { ledger }: Context) =>
  ({ chu_hangUpNote: `${name}的预约`, member_id: member, chu_memberName: member && ledger.member(member).name || '非会员' })

/** Gives how many there are then: of what was deleted since, nothing is sold. */
function putBooked(order: number, goods: Booking['goods'], context: Context) {
  const cart = cartNamed(order, 0, context)
  const there = rowsIn<Chosen>(cart, context).map(({ data }) => data.goods)
  const added = goods.filter(({ id }) => !there.includes(id) && articleOf(context.db, id, 0))
  for (const { id } of added) putIn<Chosen>(cart, { goods: id, specification: 0, quantity: 1 }, context)
  return there.length + added.length
}

/** What changes in a booking changes in its order. What else was put in or taken out at the till stays so. */
export function changeOrder(booking: Booking, wanted: Wanted, context: Context) {
  const order = orderOf(booking, context)
  if (!order) return
  if (wanted.member !== booking.member) changeRecord(context.db, 'heldOrder', { id: order.id, ...holderOf(wanted, context) })
  const notIn = (others: Booking['goods']) => ({ id }: { id: number }) => !others.some((other) => other.id === id)
  const dropped = booking.goods.filter(notIn(wanted.goods)).map(({ id }) => id)
  const rows = rowsIn<Chosen>(cartNamed(order.id, 0, context), context)
  dropRows(idsOf(rows.filter(({ data }) => dropped.includes(data.goods))), context)
  putBooked(order.id, wanted.goods.filter(notIn(booking.goods)), context)
  if (dropped.length) endWhenEmpty(order.id, context)
}

/** Accepts a booking, completes it, or cancels it with its order. */
export function moveWithOrder(id: unknown, state: unknown, context: Context) {
  moveBooking(id, state, context)
  const booking = findBooking(id, context)
  if (whole(state) === 4) changeOrder(booking, { ...booking, goods: [] }, context)
}
