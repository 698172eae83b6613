import { watch, type Ref } from 'vue'
import { shopTime } from '#base/clock.ts'
import { notify } from '#base/notify.ts'
import { keepsNumbers } from '#base/session.ts'
import { useBusy } from '#blocks/busy.ts'
import { inTime, outcomeOf } from '#blocks/call.ts'
import { lostText, useOnce } from '#blocks/once.ts'
import { formatDate, formatTime } from '#blocks/time.ts'
import { printReceipts } from '#components/print/printing.ts'
import type { Printable } from '#store/invoice.ts'
import type { Id, Reply } from '#store/operation.ts'

interface Texts {
  /** The notice of success. What has one of its own is another action: none of them stands in for another. */
  done: string
  /** What it does, such as "扣除 ¥10": told when it turns out to have been done before. */
  what: string
  /** Shown when the server refuses without giving a reason. */
  refused?: string
}

interface Options {
  /** For whom it is. What got no answer waits for her, whoever is served meanwhile. */
  customer: () => Id | undefined
  /** Empties the page for the next customer. */
  onBooked: (printed: Promise<void>) => unknown
  /** Shows what the member has now: a part was refused, something else was done before, or no answer came. */
  readAgain?: () => unknown
}

type Answer = (Printable & { errorArray?: string[] }) | null | undefined

/** What the notices say of the last customer. */
let told: (() => void)[] = []

/** Takes them away before they seem to be about the next one. */
export function turnToNext() {
  for (const dismiss of told) dismiss()
  told = []
}

/** Seconds. Later, a customer wants the same once more; until then, the cashier has tried again. */
const RETRIED = 3600

const timeOf = (at: number) => formatTime(at, formatDate(at) === formatDate(shopTime()) ? 'HH:mm' : 'MM-DD HH:mm')

/** Books what needs no payment, such as a deduction, once, whatever becomes of the answer, and offers its receipt. */
export function useBooking({ customer, onBooked, readAgain }: Options) {
  const { busy, oneAtATime } = useBusy()
  const { once } = useOnce({ lasting: true })
  watch(customer, (now) => now && turnToNext(), { flush: 'sync' })

  const fail = (...notice: Parameters<typeof notify.fail>) => void told.push(notify.fail(...notice))

  return {
    busy: busy as Readonly<Ref<boolean>>,

    book: (request: () => Promise<Reply<Answer>>, { done, what, refused = '操作失败' }: Texts) => oneAtATime(async () => {
      turnToNext()
      const outcome = await outcomeOf(once(() => inTime(request()), { about: `${customer()} ${done}`, as: what }))
      if (outcome.state === 'refused') fail('失败', outcome.message || refused)
      if (outcome.state === 'failed') {
        fail('失败', lostText(), { timeout: 10_000 })
        if (!keepsNumbers()) await readAgain?.()
      }
      if (outcome.state !== 'done') return outcome.state
      const { data, earlier } = outcome
      const reasons = data?.errorArray ?? []
      for (const reason of reasons) fail('没有扣除', reason, { timeout: 10_000 })
      const isOther = earlier && (!earlier.isSame || earlier.at < shopTime() - RETRIED)
      if (earlier) {
        const now = isOther ? `这次的“${what}”没有执行。` : '这次没有重复操作。'
        fail('之前已经成功', `${timeOf(earlier.at)} ${earlier.as}。${now}`, { timeout: 10_000 })
      } else if (!reasons.length) told.push(notify.ok('成功', done, { timeout: 5000 }))
      const printed = printReceipts(data?.printTemplateData)
      await (reasons.length || isOther ? readAgain?.() : onBooked(printed))
      return outcome.state
    }),
  }
}
