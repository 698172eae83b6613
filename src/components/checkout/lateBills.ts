import { forgetPayment, isCharging, isRemembered, latestOf, unbookedPayments, type Payment } from '#base/unbooked.ts'
import { notify } from '#base/notify.ts'
import { outcomeOf } from '#blocks/call.ts'
import { showMoney } from '#blocks/units.ts'
import { printReceipts } from '#components/print/printing.ts'
import { getInvoicePrint } from '#store/invoice.ts'
import { inquire } from './charge.ts'
import { tellWhatIsOwed } from './leftGoods.ts'
import { payerOf, paymentText } from './texts.ts'

/** Milliseconds until one looks again whether the cashier has time. */
const PAUSE = 1000

/** Asks after the charges whose customers have stepped aside. The server makes their bills, and their receipts come to whichever page is open. */
export function followCharges() {
  for (const payment of unbookedPayments()) if (isCharging(payment)) follow(payment)
}

const followed = new WeakSet<object>()
let sales = 0

/** Keeps late bills waiting: a sale deals with its own payment, and a question in the midst of it would be lost. */
export async function whileSelling<Result>(task: () => Promise<Result>) {
  sales++
  try {
    return await task()
  } finally {
    sales--
  }
}

async function follow(payment: Payment) {
  const verdict = inquire(payment)
  if (followed.has(verdict)) return
  followed.add(verdict)
  if ((await verdict) !== 'paid') return
  while (sales) await new Promise((resolve) => setTimeout(resolve, PAUSE))
  const paid = latestOf(payment)
  if (!paid?.bill || paid.settledBy) return
  const outcome = await outcomeOf(getInvoicePrint({ id: paid.bill }))
  if (outcome.state !== 'done' || !isRemembered(paid)) return
  forgetPayment(paid)
  tellLate(paid)
  tellWhatIsOwed(paid)
  if (paid.chosen?.printInvoiceStatus) printReceipts(outcome.data?.printTemplateData, paid.change, payerOf(paid))
}

/** An earlier customer has her bill. */
export function tellLate(payment: Payment) {
  notify.ok('成功', `${paymentText(payment)} 已入账${payment.change ? `，找零 ${showMoney(payment.change)}` : ''}`, { timeout: 5000 })
}
