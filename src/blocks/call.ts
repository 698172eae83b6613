import { notify } from '#base/notify.ts'
import type { Earlier, Reply } from '#store/operation.ts'

export type Outcome<Data> =
  | { state: 'done'; data: Data; message: string; earlier?: Earlier }
  | { state: 'refused'; code: number; message: string }
  /** No answer came: nobody knows whether the server did it. */
  | { state: 'failed'; message: string }

/** What became of a request, without a word to the user. */
export async function outcomeOf<Data>(request: Promise<Reply<Data>>): Promise<Outcome<Data>> {
  try {
    const { code, message, data, earlier } = await request
    if (code === 200) return { state: 'done', data, message, earlier }
    // Some refusals give their reason with the data.
    return { state: 'refused', code, message: (data as { msg?: string } | null)?.msg || message }
  } catch (error) {
    return { state: 'failed', message: error instanceof Error ? error.message : String(error) }
  }
}

/** After so many milliseconds an answer counts as lost: the user needs to know what to do. */
export function inTime<Data>(request: Promise<Reply<Data>>, patience = 10_000) {
  const silence = new Promise<never>((_, reject) => setTimeout(() => reject(new Error('服务器没有回答')), patience))
  return Promise.race([request, silence])
}

export interface Texts<Data = unknown> {
  /** Shown when it is done; nothing is shown without it. */
  done?: string | ((reply: { data: Data; message: string }) => string)
  /** Shown when the server refuses without giving a reason. */
  refused?: string
  /** Is told the reason of a refusal in place of the user. */
  onRefused?: (reason: string, code: number) => void
  /** Shown when no answer came, instead of what the network says. */
  lost?: string
  title?: string
}

/** Waits for a request and tells the user what went wrong. Gives the reply when the server has done what was asked. */
export async function call<Data>(request: Promise<Reply<Data>>, { done, refused = '操作失败', onRefused, lost, title = '失败' }: Texts<Data> = {}) {
  const outcome = await outcomeOf(request)
  if (outcome.state === 'done') {
    if (outcome.earlier?.isSame === false) notify.fail('注意', '先前提交的内容已经生效，之后的更改没有保存', { timeout: 10_000 })
    else if (done) notify.ok('成功', typeof done === 'string' ? done : done(outcome))
    return outcome
  }
  if (onRefused && outcome.state === 'refused') return onRefused(outcome.message || refused, outcome.code)
  notify.fail(title, (outcome.state === 'failed' && lost) || outcome.message || refused)
}
