import { notify } from '#base/notify.ts'
import type { Earlier, Reply } from '#store/operation.ts'

export type Outcome<Data> =
  | { state: 'done'; data: Data; message: string; earlier?: Earlier }
  | { state: 'refused'; code: number; message: string }
  /** Nobody knows whether the server did it. It may still say so. */
  | { state: 'failed'; message: string; late?: Promise<Outcome<Data>> }
  /** The user has decided against it: nothing was sent. */
  | { state: 'dropped'; message: '' }

/** Whether a server that answers so may have done what it was asked for. */
export const isInDoubt = (code: number) => code === 500 || code === 501

/** What became of a request, without a word to the user. */
export async function outcomeOf<Data>(request: Promise<Reply<Data>>): Promise<Outcome<Data>> {
  try {
    const { code, message, data, earlier } = await request
    if (code === 200) return { state: 'done', data, message, earlier }
    if (isInDoubt(code)) return { state: 'failed', message }
    // Some refusals give their reason with the data.
    return { state: 'refused', code, message: (data as { msg?: string } | null)?.msg || message }
  } catch (error) {
    if (error instanceof Dropped) return { state: 'dropped', message: '' }
    const late = error instanceof Silence ? outcomeOf(error.answer as typeof request) : undefined
    return { state: 'failed', message: error instanceof Error ? error.message : String(error), late }
  }
}

export class Dropped extends Error {}

class Silence extends Error {
  readonly answer: Promise<Reply>
  constructor(answer: Promise<Reply>) {
    super('服务器没有回答')
    this.answer = answer
  }
}

/** Milliseconds. After that the user needs to know what to do. */
export const PATIENCE = 10_000

/** An answer that takes longer counts as lost, and comes as the `late` one of the outcome. */
export function inTime<Data>(request: Promise<Reply<Data>>, { patience = PATIENCE, sent = Promise.resolve() } = {}) {
  const silence = sent.then(() => new Promise<never>((_, reject) => setTimeout(() => reject(new Silence(request)), patience)))
  return Promise.race([request, silence])
}

export interface Texts<Data = unknown> {
  /** Shown when it is done; nothing is shown without it. */
  done?: string | ((reply: { data: Data; message: string }) => string)
  /** How long that is shown, in milliseconds. */
  timeout?: number
  /** Shown when the server refuses without giving a reason. */
  refused?: string
  /** Is told the reason of a refusal in place of the user. */
  onRefused?: (reason: string, code: number) => void
  /** Shown when no answer came, instead of what the network says. */
  lost?: string
  /** Is told when one comes after all. */
  onLate?: () => unknown
  title?: string
}

/** Waits for a request and tells the user what went wrong. Gives the reply when the server has done what was asked. */
export async function call<Data>(request: Promise<Reply<Data>>, { done, timeout, refused = '操作失败', onRefused, lost, onLate, title = '失败' }: Texts<Data> = {}) {
  const asked = Date.now()
  const outcome = await outcomeOf(request)
  // Whoever has waited so long looks elsewhere by now.
  if (Date.now() - asked > PATIENCE) timeout ??= 10_000
  if (outcome.state === 'done') {
    if (outcome.earlier?.isSame === false) notify.fail('注意', '先前提交的内容已经生效，之后的更改没有保存', { timeout: 10_000 })
    else if (done) notify.ok('成功', typeof done === 'string' ? done : done(outcome), { timeout })
    return outcome
  }
  if (outcome.state === 'dropped') return
  if (onRefused && outcome.state === 'refused') return onRefused(outcome.message || refused, outcome.code)
  if (onLate && outcome.state === 'failed') void outcome.late?.then(onLate)
  // It may not have failed at all.
  if (lost && outcome.state === 'failed') return void notify.fail(title.replace('失败', '没有确认'), lost)
  notify.fail(title, outcome.message || refused)
}
