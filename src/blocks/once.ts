import { shopTime } from '#base/clock.ts'
import { desk, readRecord, writeRecord, type Asked } from '#base/storage.ts'
import { numbered, type Reply } from '#store/operation.ts'

/** Seconds. No server remembers a number for longer. */
const KEPT = 30 * 86_400

/** Whether the server does once what it is asked for with a number. */
export const keepsNumbers = () => Boolean(readRecord('app_user_info')?.keeps_numbers)

/** What the user is told when no answer came. */
export const lostText = () => keepsNumbers()
  ? '没有收到服务器的回答。请再试一次，不会重复。'
  : '没有收到服务器的回答，可能已经成功。请先核对，再决定是否重试。'

interface Options {
  /** Something else is no change of what was asked for but the next thing, such as another member that is chosen. */
  byContent?: boolean
  /** What has no answer is known to all pages, also after a reload or to who signs in again: the customer may come back. */
  lasting?: boolean
}

interface What {
  /** What has a number of its own beside others, such as what is done for one customer. */
  about?: string
  /** What is asked for, in words; by default its content tells whether it is still the same. */
  as?: string
}

/**
 * Gives the way to ask for what must be done only once. Until the server has said that it is done, what is asked for again
 * has the same number, whatever was lost, refused or changed meanwhile; `forget` begins anew, for all whose `about` begins so.
 */
export function useOnce({ byContent = false, lasting = false }: Options = {}) {
  let here = new Map<string, Asked>()
  const place = (about: string) => `${lasting ? desk() : ''}|${about}`
  const all = () => new Map([...(lasting && readRecord('app_unanswered')) || [], ...here])

  function keep(asked: typeof here) {
    here = asked
    if (!lasting) return
    const isKnown = ([, { wordings }]: [string, Asked]) => wordings.at(-1)!.at > shopTime() - KEPT
    try {
      writeRecord('app_unanswered', [...asked].filter(isKnown))
      here = new Map()
    } catch {
      // The storage is full: then the page has to remember.
    }
  }

  const drop = (start: string) => keep(new Map([...all()].filter(([key]) => !key.startsWith(start))))

  /** Gives the number that a request has had before, or a new one, and what it was asked for as. */
  function noted(key: string, as: string, isChange: boolean) {
    const known = all().get(key)
    // Switched on, off and on again, a record is changed three times.
    const before = isChange && known?.wordings.at(-1)!.as !== as ? undefined : known
    const { number, wordings } = before ?? { number: newNumber(), wordings: [] }
    const isNew = !wordings.some((wording) => wording.as === as)
    const asked = { number, wordings: isNew ? [...wordings, { as, at: shopTime() }] : wordings }
    keep(all().set(key, asked))
    return { ...asked, isLost: Boolean(before && !before.isRefused) }
  }

  function refuse(key: string) {
    const asked = all().get(key)
    if (asked) keep(all().set(key, { ...asked, isRefused: true }))
  }

  return {
    async once<Data>(request: () => Promise<Reply<Data>>, { about = '', as }: What = {}): Promise<Reply<Data>> {
      const own = `${place(about)}|`
      /** Several things may be made at once, each with a number of its own. */
      let turn = 0
      const reply = await numbered(async (made, send) => {
        const { method, path, body, repeatable } = made
        const content = JSON.stringify(body) ?? ''
        const key = `${own}${turn++} ${method} ${path} ${byContent ? content : ''}`
        const { number, wordings, isLost } = noted(key, as ?? content, repeatable)
        const wording = wordings.findIndex((each) => each.as === (as ?? content))
        const reply = await send({ ...made, number, wording })
        if (reply.code !== 200) refuse(key)
        const { repeated, wording: done = 0 } = reply
        const isSame = done === wording
        // What was sent twice within one try is no news.
        return repeated && (isLost || !isSame) ? { ...reply, earlier: { ...wordings[done]!, isSame } } : reply
      }, request)
      if (reply.code === 200 || reply.earlier) drop(own)
      return reply
    },
    forget: (about = '') => drop(place(about)),
  }
}

/** Numbers a request that outlives its page. */
export const newNumber = () => Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join('')
