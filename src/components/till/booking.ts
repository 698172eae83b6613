import { watch, type Ref } from 'vue'
import { useBusy } from '#blocks/busy.ts'
import { inTime, outcomeOf } from '#blocks/call.ts'
import { notify } from '#base/notify.ts'
import { printReceipts } from '#components/print/printing.ts'
import type { Bill, BillFilter, Printable } from '#store/invoice.ts'
import type { Reply } from '#store/operation.ts'
import { useNewBills } from './newBills.ts'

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

/** Books what needs no payment, such as a deduction, and offers its receipt. Without an answer it looks for the bill. */
export function useBooking({ bills, onBooked, readAgain }: Options) {
  const { busy, oneAtATime } = useBusy()
  const newBills = useNewBills(bills, busy)
  /** The last request got no answer. It may have been carried out since. */
  let isOpen = false
  watch(() => JSON.stringify(bills()), () => (isOpen = false))

  async function finish(answer: Answer, done: string) {
    const reasons = answer?.errorArray ?? []
    for (const reason of reasons) notify.fail('没有扣除', reason, { timeout: 10_000 })
    if (!reasons.length) notify.ok('成功', done, { timeout: 5000 })
    const printed = printReceipts(answer?.printTemplateData)
    await (reasons.length ? readAgain?.() : onBooked(printed))
  }

  async function book(request: () => Promise<Reply<Answer>>, { done, refused = '操作失败', isIt }: Booking) {
    let found = isOpen ? await newBills.find(isIt) : 'none'
    if (found !== 'one' && found !== 'no answer') {
      const outcome = await outcomeOf(inTime(request()))
      isOpen = outcome.state === 'failed'
      if (outcome.state === 'refused') return notify.fail('失败', outcome.message || refused)
      if (outcome.state === 'done') return finish(outcome.data, done)
      found = await newBills.find(isIt)
    }
    if (found === 'one') {
      isOpen = false
      return finish(null, done)
    }
    await readAgain?.()
    notify.fail('没有收到服务器的回答', found === 'none'
      ? '还没有找到这笔单据，可以重试。重试前会再找一次，不会重复扣除。'
      : '可能已经成功。请先核对会员现在还剩多少，再决定是否重试。', { timeout: 10_000 })
  }

  return {
    busy: busy as Readonly<Ref<boolean>>,
    book: (request: () => Promise<Reply<Answer>>, booking: Booking) => oneAtATime(async () => {
      await book(request, booking)
      if (!isOpen) newBills.begin()
    }),
  }
}
