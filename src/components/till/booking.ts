import type { Ref } from 'vue'
import { useBusy } from '#blocks/busy.ts'
import { outcomeOf } from '#blocks/call.ts'
import { notify } from '#base/notify.ts'
import { printReceipts } from '#components/print/printing.ts'
import type { Printable } from '#store/invoice.ts'
import type { Reply } from '#store/operation.ts'

interface Texts {
  done: string
  /** Shown when the server refuses without giving a reason. */
  refused?: string
}

/** Books what needs no payment, such as a deduction, and offers its receipt. */
export function useBooking({ onBooked, onUnknown }: {
  /** Empties the page for the next customer. */
  onBooked: () => unknown
  /** A part was refused, or no answer came: shows what the member has now. True when that proves that it was booked. */
  onUnknown: () => unknown
}) {
  const { busy, oneAtATime } = useBusy()

  return {
    busy: busy as Readonly<Ref<boolean>>,
    book: (request: () => Promise<Reply<(Printable & { errorArray?: string[] }) | null | undefined>>, { done, refused = '操作失败' }: Texts) => oneAtATime(async () => {
      const outcome = await outcomeOf(request())
      if (outcome.state === 'done') {
        const reasons = outcome.data?.errorArray ?? []
        for (const reason of reasons) notify.fail('没有全部成功', reason, { timeout: 10_000 })
        if (!reasons.length) notify.ok('成功', done, { timeout: 5000 })
        await (reasons.length ? onUnknown() : onBooked())
        printReceipts(outcome.data?.printTemplateData)
      } else if (outcome.state === 'refused') {
        notify.fail('失败', outcome.message || refused)
      } else if ((await onUnknown()) === true) {
        notify.ok('成功', done, { timeout: 5000 })
        await onBooked()
      } else {
        notify.fail('失败', '没有收到服务器的回答，可能已经成功。请先核对会员现在还剩多少，再决定是否重试。', { timeout: 10_000 })
      }
    }),
  }
}
