import { shopTime } from '#base/clock.ts'
import { keepsNumbers } from '#base/session.ts'
import { desk, readRecord, writeRecord, type Asked } from '#base/storage.ts'
import { numbered, type Reply } from '#store/operation.ts'

/** Seconds. No server remembers a number for longer. */
const KEPT = 30 * 86_400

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
 * has the same number, whatever was lost, refused or changed meanwhile; `forget` begins anew.
 */
export function useOnce({ byContent = false, lasting = false }: Options = {}) {
  let here = new Map<string, Asked>()
  const all = () => new Map([...(lasting && readRecord('app_unanswered')) || [], ...here])

  function keep(asked: typeof here) {
    here = asked
    if (!lasting) return
    const isKnown = ([, { tries }]: [string, Asked]) => tries.at(-1)!.at > shopTime() - KEPT
    try {
      writeRecord('app_unanswered', [...asked].filter(isKnown))
      here = new Map()
    } catch {
      // The storage is full: then the page has to remember.
    }
  }

  return {
    async once<Data>(request: () => Promise<Reply<Data>>, { about = '', as }: What = {}): Promise<Reply<Data>> {
      const own = `${lasting ? desk() : ''}|${about}|`
      /** Several things may be made at once, each with a number of its own. */
      let turn = 0
      const reply = await numbered(async (made, send) => {
        const { method, path, body, repeatable } = made
        const key = `${own}${turn++} ${method} ${path}`
        const now = { as: as ?? JSON.stringify(body) ?? '', at: shopTime() }
        const known = all().get(key)
        // Switched on, off and on again, a record is changed three times.
        const isNext = (repeatable || byContent) && known?.tries.at(-1)!.as !== now.as
        const { number, tries } = known && !isNext ? known : { number: newNumber(), tries: [] }
        keep(all().set(key, { number, tries: [...tries, now] }))
        const reply = await send({ ...made, number, attempt: tries.length })
        // What was sent twice within this try is no news.
        const earlier = reply.repeated && tries[reply.attempt ?? 0]
        return earlier ? { ...reply, earlier: { ...earlier, isSame: earlier.as === now.as } } : reply
      }, request)
      if (reply.code === 200 || reply.earlier) keep(new Map([...all()].filter(([key]) => !key.startsWith(own))))
      return reply
    },
    forget: () => here.clear(),
  }
}

/** Numbers a request that outlives its page. */
export const newNumber = () => Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join('')
