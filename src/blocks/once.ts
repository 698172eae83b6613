import { shopTime } from '#base/clock.ts'
import { keepsNumbers } from '#base/session.ts'
import { desk, readRecord, writeRecord, type Asked } from '#base/storage.ts'
import { numbered, numberKept, type Reply } from '#store/operation.ts'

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
  /** The record isn't as it is to be, or no longer: others may have changed it since an earlier try was done. */
  isUndone?: boolean
}

/**
 * Gives the way to ask for what must be done only once. Until the server has said that it is done, what is asked for again
 * has the same number, whatever was lost, refused or changed meanwhile; `forget` begins anew.
 */
export function useOnce({ byContent = false, lasting = false }: Options = {}) {
  let here: [string, Asked][] = []
  const stored = () => (lasting && readRecord('app_unanswered')) || []
  const all = () => new Map([...stored(), ...here])

  function keep(key: string, asked: Asked) {
    here = [...here.filter(([other]) => other !== key), [key, asked]]
    if (!lasting) return
    const isKnown = ([, { tries }]: [string, Asked]) => tries.at(-1)!.at > shopTime() - numberKept
    try {
      writeRecord('app_unanswered', [...all()].filter(isKnown))
      here = []
    } catch {
      // The storage is full: then the page has to remember.
    }
  }

  function drop(numbers: string[]) {
    const stays = ([, { number }]: [string, Asked]) => !numbers.includes(number)
    here = here.filter(stays)
    // Less than before has room in a full storage, too.
    if (!stored().every(stays)) writeRecord('app_unanswered', stored().filter(stays))
  }

  return {
    async once<Data>(request: () => Promise<Reply<Data>>, { about = '', as, isUndone = false }: What = {}): Promise<Reply<Data>> {
      /** Several things may be made at once, each with a number of its own. */
      let turn = 0
      const answered: string[] = []
      const reply = await numbered(async (made, send) => {
        const { method, path, body, repeatable } = made
        const key = `${lasting ? desk() : ''}|${about}|${turn++} ${method} ${path}`
        const now = { as: as ?? JSON.stringify(body) ?? '', at: shopTime() }
        const known = all().get(key)
        // Switched on, off and on again, a record is changed three times.
        const isNext = (repeatable && isUndone) || ((repeatable || byContent) && known?.tries.at(-1)!.as !== now.as)
        const { number, tries } = known && !isNext ? known : { number: newNumber(), tries: [] }
        keep(key, { number, tries: [...tries, now] })
        const reply = await send({ ...made, number, attempt: tries.length })
        const { repeated, attempt = 0 } = reply
        // Another window has asked for something later, and was first: its answer may still be on the way.
        const isElsewhere = repeated && attempt > tries.length
        if (!isElsewhere) answered.push(number)
        // What was sent twice within this try is no news.
        if (!repeated || attempt === tries.length) return reply
        const earlier = tries[attempt] ?? { as: '在另一个窗口操作过', at: now.at }
        return { ...reply, earlier: { ...earlier, isSame: !isElsewhere && earlier.as === now.as } }
      }, request)
      if (reply.code === 200 || reply.earlier) drop(answered)
      return reply
    },
    forget: () => (here = []),
  }
}

/** Numbers a request that outlives its page. */
export const newNumber = () => Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join('')
