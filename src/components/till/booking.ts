import type { Ref } from 'vue'
import { notify } from '#base/notify.ts'
import { readRecord } from '#base/storage.ts'
import { useBusy } from '#blocks/busy.ts'
import { inTime, outcomeOf } from '#blocks/call.ts'
import { useOnce } from '#blocks/once.ts'
import { printReceipts } from '#components/print/printing.ts'
import { getInvoiceList, getInvoiceView, type Bill, type BillFilter, type Printable } from '#store/invoice.ts'
import type { Reply } from '#store/operation.ts'

interface Booking {
  /** The notice of success. */
  done: string
  /** Shown when the server refuses without giving a reason. */
  refused?: string
  /** Knows the bill that was asked for among others. */
  isIt: (bill: Bill) => boolean
}

interface Options {
  /** Where the bill will be found; nothing until the page knows for whom it is. */
  bills: () => Partial<BillFilter> | undefined
  /** Empties the page for the next customer. */
  onBooked: (printed: Promise<void>) => unknown
  /** Shows what the member has now: a part was refused, or no answer came. */
  readAgain?: () => unknown
}

type Answer = (Printable & { errorArray?: string[] }) | null | undefined

/** Books what needs no payment, such as a deduction, and offers its receipt. */
export function useBooking({ bills, onBooked, readAgain }: Options) {
  const { busy, oneAtATime } = useBusy()
  const make = useOnce<Bill>(
    () => getInvoiceList({ ...bills(), userId: readRecord('app_user_info')?.user_id, page: 1, pSize: 10 }),
    { ahead: () => JSON.stringify(bills()) },
  )

  return {
    busy: busy as Readonly<Ref<boolean>>,
    book: (request: () => Promise<Reply<Answer>>, { done, refused = '操作失败', isIt }: Booking) => oneAtATime(async () => {
      // The list of bills doesn't tell what was taken.
      const outcome = await outcomeOf(make(request, async ({ id }) => {
        const { data } = await inTime(getInvoiceView({ id }))
        return Boolean(data) && isIt(data!)
      }))
      if (outcome.state !== 'done') {
        notify.fail('失败', outcome.message || refused, { timeout: outcome.state === 'failed' ? 10_000 : undefined })
        // A refusal leaves everything as it is, unless an earlier bill has come to light.
        return outcome.state === 'failed' || !outcome.code ? readAgain?.() : undefined
      }
      const reasons = outcome.data?.errorArray ?? []
      for (const reason of reasons) notify.fail('没有扣除', reason, { timeout: 10_000 })
      if (!reasons.length) notify.ok('成功', done, { timeout: 5000 })
      const printed = printReceipts(outcome.data?.printTemplateData)
      await (reasons.length ? readAgain?.() : onBooked(printed))
    }),
  }
}
