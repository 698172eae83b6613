// What customers have paid, or may have, and no bill holds yet. It outlives the page, the app and the session.
import { ref } from 'vue'
import type { Chosen } from '#shared/settlement.ts'
import type { PaymentResult } from '#store/components.ts'
import type { Fields, Id } from '#store/operation.ts'
import { keepText, keptText } from './lastingText.ts'
import { readRecord, writeRecord } from './storage.ts'

export interface Payment {
  store?: Id
  /** The address of the page that took it and can book it: one table's is not the next one's. */
  page: string
  scene: string
  /** The amount due. */
  amount: number
  member_id: Id
  /** The member's name. */
  customer?: string
  /** What the page told of the sale. */
  payload?: Fields
  /** How it was paid, in words. */
  methods: string
  /** What the cashier had chosen, to go on from when the sale is paid anew. */
  chosen?: Chosen
  /** What the customer gets back of her cash. */
  change?: number
  /** From stored value and points only: no money has changed hands. */
  byBalance?: boolean
  /** When it was charged, in milliseconds. */
  at: number
  /** The customer's code was sent, and the server has not said that she was charged. */
  undecided?: boolean
  /** The server has said why she was not. */
  refused?: string
  /** How the sale was paid in the end. What comes of this payment as well is to be given back. */
  settledBy?: string
  /** How many times the bill was asked for and may have been made. */
  asked?: number
  /** The bill, where the server has made it already. */
  bill?: Id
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

const lasting = 'payments'

function write(list: Payment[]) {
  try {
    writeRecord('app_unbooked_payments', list)
    unstored = undefined
  } catch {
    unstored = list
  }
  keepText(lasting, JSON.stringify(list))
  changes.value++
}

/** Another window has booked some, or taken others. */
export const readPaymentsAgain = () => void changes.value++

const currentStore = () => readRecord('app_header_local')?.store_id
/** A booking only opens the till that sells to everybody. */
const currentPage = () => location.hash.slice(1).replace(/\?reserveId=\d+$/, '')
/** Where a payment is taken. */
export const here = () => ({ store: currentStore(), page: currentPage() })

// A sale that was charged several times stands here once for each charge that may go through.
const isSale = ({ result }: Payment) => (other: Payment) => other.result.buffer_id === result.buffer_id
const isCharge = (charge: Payment) => (other: Payment) => isSale(charge)(other) && other.at === charge.at
const mayGoThrough = ({ undecided, refused }: Payment) => Boolean(undecided) && refused === undefined

/** What is known of each sale: its newest charge. */
export const unbookedPayments = () =>
  payments().filter((payment, index, all) => isOurs(payment) && all.findLastIndex(isSale(payment)) === index)

/** Those that the page on the screen can book. */
export const paymentsHere = () => unbookedPayments().filter(({ page }) => page === currentPage())

/** Whether the store that took a payment is the one that is signed in. */
export const isOurs = ({ store }: Payment) => String(store) === String(currentStore())

/** What is known of the sale by now; nothing once it was booked or given up. */
export const latestOf = (payment: Payment) => payments().findLast(isSale(payment))
export const isRemembered = (payment: Payment) => Boolean(latestOf(payment))

/** The payment of the same sale that has gone through. */
export const paidFor = (payment: Payment) => payments().filter(isSale(payment)).find(({ undecided }) => !undecided)

/** Whether the sale has a charge that may go through, or whether this very one may. */
export const isCharging = (payment: Payment) => payments().filter(isSale(payment)).some(mayGoThrough)
export const isOpen = (charge: Payment) => payments().filter(isCharge(charge)).some(mayGoThrough)

/** Once a charge has gone through, the others of the sale don't matter: the server takes the money once. */
export function keepPayment(payment: Payment) {
  const staysBeside = (other: Payment) => payment.undecided && mayGoThrough(other) && other.at !== payment.at
  write([...payments().filter((other) => !isSale(payment)(other) || staysBeside(other)), payment])
}

/** Keeps what has become of a charge, unless it was given up meanwhile. */
export function changeCharge(charge: Payment, change: Partial<Payment>) {
  const stored = payments().find(isCharge(charge))
  if (stored) keepPayment({ ...stored, ...change })
}

/** Its bill is being asked for. Gives the way to say that this try has made none: another one may have. */
export function expectBill(payment: Payment) {
  const count = (change: number) => changeCharge(payment, { asked: Math.max((latestOf(payment)?.asked ?? 0) + change, 0) })
  count(1)
  return () => count(-1)
}

/** The server has said that a charge failed. Unless the sale may be paid in spite of that, somebody has to know. */
export function failCharge(charge: Payment, refused: string) {
  const stored = payments().find(isCharge(charge))
  const others = payments().filter((other) => !isCharge(charge)(other))
  if (stored?.settledBy || others.filter(isSale(charge)).some(mayGoThrough)) write(others)
  else changeCharge(charge, { refused })
}

/** The sale was paid in another way; whatever may still come of its charges has to be given back. */
export function replacePayment(payment: Payment, settledBy: string) {
  if (!isCharging(payment)) return forgetPayment(payment)
  for (const charge of payments().filter(isSale(payment))) changeCharge(charge, { settledBy })
}

/** Once there is a bill, or when the cashier gives the payment up. */
export function forgetPayment(payment: Payment) {
  write(payments().filter((other) => !isSale(payment)(other)))
}

/** Brings back what the local storage lost when the browser was killed. One that was booked meanwhile gets the same bill. */
export async function recoverPayments() {
  const lost = (JSON.parse(await keptText(lasting) ?? '[]') as Payment[]).filter((payment) => !isRemembered(payment))
  if (lost.length) write([...payments(), ...lost])
}
