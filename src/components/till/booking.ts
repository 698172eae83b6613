import { watch, type Ref } from 'vue'
import { notify } from '#base/notify.ts'
import { useBusy } from '#blocks/busy.ts'
import { inTime, outcomeOf } from '#blocks/call.ts'
import { keepsNumbers, lostText, useOnce } from '#blocks/once.ts'
import { printReceipts } from '#components/print/printing.ts'
import type { Printable } from '#store/invoice.ts'
import type { Id, Reply } from '#store/operation.ts'

interface Texts {
  /** The notice of success. */
  done: string
  /** Shown when the server refuses without giving a reason. */
  refused?: string
}

interface Options {
  /** For whom it is. Read again after a lost answer, she is still the same; with the next customer another booking begins. */
  customer: () => Id | undefined
  /** Empties the page for the next customer. */
  onBooked: (printed: Promise<void>) => unknown
  /** Shows what the member has now: a part was refused, or no answer came. */
  readAgain?: () => unknown
}

type Answer = (Printable & { errorArray?: string[] }) | null | undefined

/** Books what needs no payment, such as a deduction, once, whatever becomes of the answer, and offers its receipt. */
export function useBooking({ customer, onBooked, readAgain }: Options) {
  const { busy, oneAtATime } = useBusy()
  const { once, forget } = useOnce()
  let last: Id | undefined
  watch(customer, (now) => {
    if (!now) return
    if (now !== last) forget()
    last = now
  }, { immediate: true, flush: 'sync' })

  return {
    busy: busy as Readonly<Ref<boolean>>,
    book: (request: () => Promise<Reply<Answer>>, { done, refused = '操作失败' }: Texts) => oneAtATime(async () => {
      const outcome = await outcomeOf(once(() => inTime(request())))
      if (outcome.state === 'refused') notify.fail('失败', outcome.message || refused)
      if (outcome.state === 'failed') {
        notify.fail('失败', lostText(), { timeout: 10_000 })
        if (!keepsNumbers()) await readAgain?.()
      }
      if (outcome.state !== 'done') return outcome.state
      const reasons = outcome.data?.errorArray ?? []
      for (const reason of reasons) notify.fail('没有扣除', reason, { timeout: 10_000 })
      if (!reasons.length) notify.ok('成功', done, { timeout: 5000 })
      const printed = printReceipts(outcome.data?.printTemplateData)
      await (reasons.length ? readAgain?.() : onBooked(printed))
      return outcome.state
    }),
  }
}
