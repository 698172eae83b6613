import { computed, shallowRef, watch } from 'vue'
import type { PickedGoods } from '#blocks/goods.ts'
import { useBill } from '#components/checkout/useBill.ts'
import { useServerCart, type CartOptions } from '#components/till/serverCart.ts'
import type { PaymentResult } from '#store/components.ts'
import type { Printable } from '#store/invoice.ts'
import type { MemberCard } from '#store/memberList.ts'
import type { Fields, Id, Operation, Reply } from '#store/operation.ts'

interface Options<Row, Content> extends Omit<CartOptions<Row, Content>, 'read' | 'member'> {
  scene: string
  read: (member: Id) => Promise<Reply<Content>>
  total: (rows: Row[], cart: Content | undefined) => number | string
  payload: (rows: Row[], member: Id, cart: Content | undefined) => Fields
  submit: Operation<PaymentResult, Printable>
  /** The notice of success. */
  done: string
}

/** Sells a member what she uses up later. Her cart waits on the server until it is paid. */
export function useTopUp<Row extends { id?: Id }, Content = Row[]>({ scene, read, total, payload, submit, done, ...options }: Options<Row, Content>) {
  const member = shallowRef<MemberCard>()
  const cart = useServerCart<Row, Content>({ read: () => member.value && read(member.value.id), member, ...options })
  watch(member, () => cart.clear())

  const { busy, checkOut } = useBill({
    scene,
    amount: () => total(cart.rows, cart.content),
    member: () => member.value?.id,
    payload: () => payload(cart.rows, member.value!.id, cart.content),
    submit,
    texts: { done },
    onBooked: () => (member.value = undefined),
    refresh: cart.load,
  })

  return { member, cart, busy: computed(() => busy.value || cart.finishing), checkOut: () => cart.finish(checkOut) }
}

/** What distinguishes cards of uses from cards of minutes. */
export interface CardKind<Line> {
  title: string
  /** The page that the back button opens. */
  back?: string
  scene: string
  operations: {
    getListData: (cart: { mId: Id }) => Promise<Reply<Line[]>>
    addShoppingCart: (lines: { mId: Id; goodsData: Line[] }) => Promise<Reply<number>>
    putnumber: (line: { shoppingCartProductInfo: Line }) => Promise<Reply>
    delList: (line: { type: Id; id: Id }) => Promise<Reply>
    addinvoice: Operation<PaymentResult, Printable>
  }
  /** The kinds of goods that are offered. */
  goods: number[]
  /** What has the price. */
  unit: string
  /** What the figure at the foot counts. */
  counted: string
  settings: string
  /** Begins the words for a relative validity. */
  validFrom: string
  /** How a line calls what all cards have. */
  fields: Record<'name' | 'specification' | 'price' | 'amount' | 'subtotal' | 'validity' | 'start' | 'end', keyof Line & string>
  newLine: (goods: PickedGoods, member: Id) => Line
}

export interface PackageCart<Row> {
  goodsData: Row[]
  totalAmount: number | string
  totalCount?: number | string
  totalTimeCount?: number | string
}

/** What distinguishes packages of uses from packages of minutes. */
export interface PackageKind<Row, Package> {
  title: string
  back?: string
  scene: string
  counted: string
  /** The notice after a package was taken out of the cart. */
  removed: [title: string, caption: string]
  pick: (options: { take: (chosen: Package[]) => unknown }) => Promise<unknown>
  read: (cart: { mId: Id; page: number; pSize: number }) => Promise<Reply<PackageCart<Row>>>
  add: (wanted: { chosen: Package; member_id: Id; quantity: number }) => Promise<Reply>
  setNumber: (wanted: { row: Row; quantity: number }) => Promise<Reply>
  remove: (row: Row) => Promise<Reply>
  submit: Operation<PaymentResult, Printable>
  /** How the checkout is told of a row. */
  sold: (row: Row) => unknown
  show: (row: Row) => {
    sets: number | string
    price?: number | string
    parts: { name: string; specification?: string; amount: string; limit?: string; subtotal: number | string }[]
  }
}
