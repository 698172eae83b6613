import { sumOf } from '#shared/amount.ts'
import { notify } from '#base/notify.ts'
import { call, inTime, outcomeOf } from '#blocks/call.ts'
import { addShoppingCart, delData, getShoppingCartList, setShoppingCartList, type CartKey, type CartRow } from '#store/commonConsume.ts'
import type { Id } from '#store/operation.ts'
import type { ShownCart } from '#components/till/serverCart.ts'

type Cart = Pick<ShownCart<CartRow>, 'rows' | 'state' | 'load' | 'settled'>

/** What was chosen before the member was read, or with a wrong card, is hers, at her prices. What she had in her cart before stays there. */
export function useTakingAlong(cart: Cart, key: () => CartKey) {
  let chosen: CartRow[] = []
  let from = key()
  /** What isn't sold now, once that is known. */
  let left: Set<Id> | undefined
  /** Whose price was typed. */
  const priced = new Set<Id>()

  /** How many of the same goods were in her cart before these were put in: once there are more, it was done. */
  const tried = new Map<Id, number>()

  /** False while nobody knows whether it was done. */
  async function bring(row: CartRow, hers: CartKey, rows: CartRow[]) {
    const { id, chud_goo_name, chud_goodsOrService, chud_specificationName, chud_consumeNumber, chud_goo_price, chud_selling_price } = row
    const texts = { title: `${chud_goo_name}没有转给会员` }
    const goods = { goods_id: row.goods_id, chud_specificationId: row.chud_specificationId, chud_goodsOrService, chud_goo_price }
    const usual = { chud_goo_name, chud_specificationName, chud_consumeNumber, chud_memberPrice: chud_goo_price, chud_selling_price: chud_goo_price }
    const before = sumOf(rows.filter(isSame(row)).map((same) => same.chud_consumeNumber))
    if (before <= (tried.get(id) ?? before)) {
      tried.set(id, before)
      const { state, message } = await outcomeOf(inTime(addShoppingCart({ ...goods, ...usual, ...hers })))
      if (state === 'refused') notify.fail(texts.title, message)
      if (state !== 'done') return state === 'refused'
    }
    if (priced.has(id)) {
      const cart = await outcomeOf(inTime(getShoppingCartList(hers)))
      if (cart.state !== 'done') return false
      const now = cart.data.find(isSame(row))
      if (now) {
        priced.add(now.id)
        const { member_id } = hers
        await call(addShoppingCart({ ...goods, number_type: 'update', member_id, buffer_id: now.id, chud_selling_price, chud_consumeNumber: now.chud_consumeNumber }), texts)
      }
    }
    return (await outcomeOf(inTime(delData({ buff_id: id })))).state !== 'failed'
  }

  /** Not every server has moved it: what is still in the other cart is put into hers. True when that has changed by it. */
  async function bringAll(rows: CartRow[], hers: CartKey) {
    const before = rows.filter((row) => !chosen.some(isOne(row)))
    const missing = chosen.filter((row) => !rows.some(isOne(row)))
    left ??= new Set(hers.consumehangup_id ? [] : before.filter((row) => !missing.some(isSame(row))).map(({ id }) => id))
    const others = missing.length ? await inTime(getShoppingCartList(from)) : undefined
    if (others && others.code !== 200) throw new Error(others.message)
    const behind = missing.filter((row) => others!.data.some(isOne(row)))
    const brought = await Promise.all(behind.map((row) => bring(row, hers, rows)))
    chosen = behind.filter((_, index) => !brought[index])
    // The next reading of her cart goes on with them.
    if (chosen.length) throw new Error(`${chosen[0]!.chud_goo_name}还没有转给会员`)
    return behind.length > 0
  }

  let bringing: Promise<boolean> | undefined

  return {
    priced,

    /** How much was in her cart before. */
    get left() {
      return left?.size ?? 0
    },

    async moveTo({ id: member_id }: { id: Id }) {
      await cart.settled()
      await bringing?.catch(() => {})
      // What isn't on the screen would stay behind, for the next guest to pay.
      if (cart.state === 'failed') await cart.load()
      const [before, rows] = [key(), cart.rows.filter(({ id }) => !left?.has(id))]
      if (rows.length) await outcomeOf(inTime(setShoppingCartList({ ...before, member_id, buffer_data: rows.map(({ id }) => id) })))
      tried.clear()
      // Only now: the cart before may have been read once more meanwhile.
      from = before
      chosen = rows
    },

    /** Nothing goes with whoever is read now. */
    leaveAll: () => (left = new Set(cart.rows.map(({ id }) => id))),
    /** Another cart is shown. */
    forget: () => (left = undefined),

    /** Her cart was read. True when it has changed since, by what was chosen before. */
    arrive: (rows: CartRow[], hers: CartKey) => (bringing ??= bringAll(rows, hers).finally(() => (bringing = undefined))),
  }
}

const isOne = (one: CartRow) => (other: CartRow) => one.id === other.id
const isSame = (one: CartRow) => (other: CartRow) =>
  String(one.goods_id) === String(other.goods_id) && String(one.chud_specificationId) === String(other.chud_specificationId)
