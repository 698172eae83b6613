import { notify } from '#base/notify.ts'
import { unbookedPayments, type Payment } from '#base/unbooked.ts'
import { outcomeOf } from '#blocks/call.ts'
import { getDeskCarList, getDeskList } from '#store/consumeOrder.ts'
import type { Fields, Id, Reply } from '#store/operation.ts'

// Guests share one cart. What one of them is still paying for, or has no bill of, would be paid for twice among the next one's goods.
// A member comes back to her own: what she has paid for is not to mix with what she takes now, as a late bill may take the whole row.

/** Some pages tell of whole rows, others of their ids. */
const rowsOf = ({ goodsData, carFoodIds, rechargeBufferData }: Fields = {}) =>
  ((goodsData ?? carFoodIds ?? rechargeBufferData ?? []) as (Id | { id: Id })[]).map((row) => typeof row === 'object' ? row.id : row)

const rowsLeft = (scene: string, member: Id = 0) => unbookedPayments().filter((payment) => payment.scene === scene && !(member && payment.undecided))
  .flatMap(({ payload }) => rowsOf(payload))

/** Whether it is for part of what is about to be sold: what a table or a member has chosen stays there until it is billed. */
export const isForSame = ({ payload }: Payment, next?: Fields) => rowsOf(payload).some((row) => rowsOf(next).includes(row))

/** Whether guests may have left something in their cart, or a member in hers. */
export const isLeftIn = (scene: string, member?: Id) => rowsLeft(scene, member).length > 0

export interface GuestCart<Content, Row> {
  scene: string
  /** Whose cart it is, if not the guests'. */
  member?: Id
  read: () => Promise<Reply<Content>>
  rows: (content: Content) => Row[]
  /** What the page shows is being sold there. */
  shown: Row[]
  putAside: (left: Row[]) => Promise<unknown>
}

/** Reads a cart once nothing is left in it. */
export async function readForNext<Content, Row extends { id: Id }>({ scene, member, read, rows, shown, putAside }: GuestCart<Content, Row>) {
  const isLeft = ({ id }: Row) => rowsLeft(scene, member).includes(id) && !shown.some((row) => row.id === id)
  const leftIn = ({ code, data }: Reply<Content>) => code === 200 && data ? rows(data).filter(isLeft) : []
  const reply = await read()
  const left = leftIn(reply)
  if (!left.length) return reply
  await putAside(left)
  const now = await read()
  return leftIn(now).length ? { ...now, code: 400, message: member ? '已付款的商品还在购物车中' : '上一位顾客的商品还在购物车中' } : now
}

/** What colleagues have ordered for a table while it was paying is on no bill yet, and its guests are about to leave. */
export async function tellWhatIsOwed({ scene, payload }: Payment) {
  if (scene !== 'consumeorder') return
  const deskId = String(payload?.deskId)
  const tables = await outcomeOf(getDeskList({}))
  const table = tables.state === 'done' && tables.data?.find(({ id, dp_status }) => String(id) === deskId && Number(dp_status) > 1)
  const dishes = table && await outcomeOf(getDeskCarList({ deskId }))
  if (dishes && dishes.state === 'done' && dishes.data?.length) {
    notify.fail(`${table.dp_name}还有未结账的菜品`, '可能是收款时新点的，请核对', { timeout: 10_000 })
  }
}
