import { call, inTime, outcomeOf } from '#blocks/call.ts'
import { addShoppingCart, delData, getShoppingCartList, setShoppingCartList, type CartKey, type CartRow } from '#store/commonConsume.ts'
import type { Id } from '#store/operation.ts'

interface Cart {
  readonly rows: CartRow[]
  settled: () => Promise<unknown>
}

/** What was chosen before the member was read, or with a wrong card, is hers, at her prices. What she had in her cart before stays there. */
export function useTakingAlong(cart: Cart, key: () => CartKey) {
  let chosen: CartRow[] = []
  let from = key()
  /** What isn't sold now, once that is known. */
  let left: Set<Id> | undefined
  /** Whose price was typed. */
  const priced = new Set<Id>()

  async function bring(row: CartRow, hers: CartKey) {
    const { id, chud_goo_name, chud_goodsOrService, chud_specificationName, chud_consumeNumber, chud_goo_price, chud_selling_price } = row
    const texts = { title: `${chud_goo_name}没有转给会员` }
    const goods = { goods_id: row.goods_id, chud_specificationId: row.chud_specificationId, chud_goodsOrService, chud_goo_price }
    const usual = { chud_goo_name, chud_specificationName, chud_consumeNumber, chud_memberPrice: chud_goo_price, chud_selling_price: chud_goo_price }
    if (!(await call(addShoppingCart({ ...goods, ...usual, ...hers }), texts))) return
    await call(delData({ buff_id: id }), texts)
    const now = priced.has(id) && (await getShoppingCartList(hers)).data.find(isSame(row))
    if (!now) return
    priced.add(now.id)
    const { member_id } = hers
    await call(addShoppingCart({ ...goods, number_type: 'update', member_id, buffer_id: now.id, chud_selling_price, chud_consumeNumber: now.chud_consumeNumber }), texts)
  }

  return {
    priced,

    async moveTo({ id: member_id }: { id: Id }) {
      await cart.settled()
      from = key()
      chosen = cart.rows.filter(({ id }) => !left?.has(id))
      if (chosen.length) await outcomeOf(inTime(setShoppingCartList({ ...from, member_id, buffer_data: chosen.map(({ id }) => id) })))
    },

    /** Nothing goes with whoever is read now. */
    leaveAll: () => (left = new Set(cart.rows.map(({ id }) => id))),
    /** Another cart is shown. */
    forget: () => (left = undefined),

    /** Not every server has moved it: what is still in the other cart is put into hers. True when that has changed by it. */
    async arrive(rows: CartRow[], hers: CartKey) {
      const before = rows.filter((row) => !chosen.some(isOne(row)))
      const missing = chosen.filter((row) => !rows.some(isOne(row)))
      left ??= new Set(hers.consumehangup_id ? [] : before.filter((row) => !missing.some(isSame(row))).map(({ id }) => id))
      chosen = []
      const others = missing.length ? (await getShoppingCartList(from)).data : []
      const behind = missing.filter((row) => others.some(isOne(row)))
      await Promise.all(behind.map((row) => bring(row, hers)))
      return behind.length > 0
    },
  }
}

const isOne = (one: CartRow) => (other: CartRow) => one.id === other.id
const isSame = (one: CartRow) => (other: CartRow) =>
  String(one.goods_id) === String(other.goods_id) && String(one.chud_specificationId) === String(other.chud_specificationId)
