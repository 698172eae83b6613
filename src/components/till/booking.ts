import { watch, type Ref } from 'vue'
import { shopTime } from '#base/clock.ts'
import { notify } from '#base/notify.ts'
import { keepsNumbers } from '#base/session.ts'
import { useBusy } from '#blocks/busy.ts'
import { outcomeOf, type Outcome } from '#blocks/call.ts'
import { holdKeys } from '#blocks/keys.ts'
import { isRetried, lostText, timeOf, useOnce } from '#blocks/once.ts'
import { formatTime } from '#blocks/time.ts'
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
  /** What she is called. */
  name?: () => Id | undefined
  /** Empties the page for the next customer. */
  onBooked: (printed: Promise<void>) => unknown
  /** Shows what the member has now: a part was refused, something else was done before, or no answer came. */
  readAgain?: () => unknown
}

type Answer = (Printable & { errorArray?: string[] }) | null | undefined

type Done = Extract<Outcome<Answer>, { state: 'done' }>

/** For whom it was that the answer is late. */
interface Late {
  id?: Id
  who: string
}

/** What the notices say of the last customer. */
let told: (() => void)[] = []

/** Takes them away before they seem to be about the next one. */
export function turnToNext() {
  for (const dismiss of told) dismiss()
  told = []
}

/** Books what needs no payment, such as a deduction, once, whatever becomes of the answer, and offers its receipt. */
export function useBooking({ customer, name = customer, onBooked, readAgain }: Options) {
  const { busy, oneAtATime } = useBusy()
  const { once } = useOnce({ lasting: true })
  watch(customer, (now) => now && turnToNext(), { flush: 'sync' })

  /** Until the last one is over, with what the page reads after it. */
  let current: Promise<unknown> | undefined

  async function ask(request: () => Promise<Reply<Answer>>, texts: Texts) {
    const { done, what, refused = '操作失败' } = texts
    const [id, who] = [customer(), `${name() ?? ''} ${formatTime(shopTime(), 'HH:mm')}`]
    turnToNext()
    // What is typed meanwhile is for the next customer, but not what follows: it may ask something. Codes are answered at once.
    const onSent = () => void holdKeys(answer.then(({ state }) => state === 'done' && 'next'), true)
    const answer = outcomeOf(once(request, { about: `${id} ${done}`, as: what, onSent }))
    const outcome = await answer
    if (outcome.state === 'done') await goOn(outcome, texts)
    if (outcome.state === 'refused') told.push(notify.fail('失败', outcome.message || refused))
    if (outcome.state === 'failed') {
      told.push(notify.fail('没有确认', lostText(), { timeout: 10_000 }))
      // Otherwise the next try tells what has become of this one.
      if (!keepsNumbers()) {
        void outcome.late?.then((late) => hear(late, texts, { id, who }))
        await readAgain?.()
      }
    }
    return outcome.state
  }

  /** The cashier may be serving the next customer by now. */
  async function hear(outcome: Outcome<Answer>, texts: Texts, late: Late) {
    while (busy.value) await current
    if (customer() === late.id) turnToNext()
    if (outcome.state === 'done') await goOn(outcome, texts, late)
    if (outcome.state === 'refused') notify.fail('没有成功', `${late.who} ${texts.what}：${outcome.message}`, { timeout: 10_000 })
  }

  async function goOn({ data, earlier }: Done, { done, what }: Texts, late?: Late) {
    const tell = (dismiss: () => void) => void (late || told.push(dismiss))
    const reasons = data?.errorArray ?? []
    for (const reason of reasons) tell(notify.fail('没有扣除', late ? `${late.who} ${reason}` : reason, { timeout: 10_000 }))
    const isOther = earlier && (!earlier.isSame || !isRetried(earlier.at))
    if (earlier) {
      const now = isOther ? `这次的“${what}”没有执行。` : '这次没有重复操作。'
      tell(notify.fail('之前已经成功', `${timeOf(earlier.at)} ${earlier.as}。${now}`, { timeout: 10_000 }))
    } else if (!reasons.length) tell(notify.ok('成功', late ? `${late.who} ${what}` : done, { timeout: late ? 10_000 : 5000 }))
    const printed = printReceipts(data?.printTemplateData, 0, late?.who)
    if (late && late.id !== customer()) return
    await (reasons.length || isOther ? readAgain?.() : onBooked(printed))
  }

  return {
    busy: busy as Readonly<Ref<boolean>>,
    async book(request: () => Promise<Reply<Answer>>, texts: Texts) {
      if (busy.value) return
      const state = oneAtATime(() => ask(request, texts))
      current = state
      return state
    },
  }
}
