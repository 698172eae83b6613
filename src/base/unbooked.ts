// What customers have paid, or may have, and no bill holds yet. It outlives the page, the app and the session.
import { ref } from 'vue'
import type { PaymentResult } from '#store/components.ts'
import type { Fields, Id } from '#store/operation.ts'
import { readRecord, writeRecord } from './storage.ts'

export interface Payment {
  store?: Id
  /** The path of the page that took it and can book it. */
  page: string
  scene: string
  /** The amount due. */
  amount: number
  member_id: Id
  /** What the page told of the sale. */
  payload?: Fields
  /** How it was paid, in words. */
  methods: string
  /** When it was charged, in milliseconds. */
  at: number
  /** The customer's code was sent, and nobody knows yet whether she was charged. */
  undecided?: boolean
  /** What the bill is asked for with. */
  result: PaymentResult
}

/** Stands in for a storage that is full: that must not cost a payment. */
let unstored: Payment[] | undefined
/** Lets those who show the payments know of a change. */
const changes = ref(0)

function payments() {
  void changes.value
  return unstored ?? readRecord('app_unbooked_payments') ?? []
}
const currentStore = () => readRecord('app_header_local')?.store_id
const isSame = ({ result }: Payment) => (other: Payment) => other.result.buffer_id === result.buffer_id

function write(list: Payment[]) {
  try {
    writeRecord('app_unbooked_payments', list)
    unstored = undefined
  } catch {
    unstored = list
  }
  changes.value++
}

export const currentPage = () => location.hash.slice(1).split('?')[0]!
export const unbookedPayments = () => payments().filter(({ store }) => store === currentStore())
/** Those that the page on the screen can book. */
export const paymentsHere = () => unbookedPayments().filter(({ page }) => page === currentPage())

export function keepPayment(payment: Payment) {
  const others = payments().filter((other) => !isSame(payment)(other))
  write([...others, { store: currentStore(), ...payment }])
}

/** Once there is a bill, or when the cashier gives the payment up. */
export function forgetPayment(payment: Payment) {
  write(payments().filter((other) => !isSame(payment)(other)))
}

export const isRemembered = (payment: Payment) => payments().some(isSame(payment))

/** Whether this very charge is still remembered: not given up, not followed by another one. */
export function isKept(payment: Payment) {
  return payments().find(isSame(payment))?.at === payment.at
}
