import { shopTime } from '#base/clock.ts'
import { notify } from '#base/notify.ts'
import { keepsNumbers } from '#base/session.ts'
import { desk, readRecord, writeRecord, type Asked } from '#base/storage.ts'
import { numbered, numberKept, type Reply, type Request } from '#store/operation.ts'
import { Dropped, inTime, isInDoubt, PATIENCE } from './call.ts'
import { confirm } from './confirm.ts'
import { formatDate, formatTime } from './time.ts'

/** Seconds. Later, the same is wanted once more; until then, the user has tried again. */
const RETRIED = 3600

export const isRetried = (at: number) => at > shopTime() - RETRIED

export const timeOf = (at: number) => formatTime(at, formatDate(at) === formatDate(shopTime()) ? 'HH:mm' : 'MM-DD HH:mm')

/** What the user is told when no answer came. */
export const lostText = () => keepsNumbers()
  ? '没有收到服务器的回答。请再试一次，不会重复。'
  : '服务器没有确认，可能已经成功。请先核对，再决定是否重试。'

interface Options {
  /** Something else is no change of what was asked for but the next thing, such as another member that is chosen. */
  byContent?: boolean
  /**
   * For a till, where the next customer waits. What has no answer after 10 seconds counts as lost, and is known to all pages,
   * also after a reload or to who signs in again: the customer may come back.
   */
  lasting?: boolean
  /**
   * What a form does, in words. Who leaves it without an answer and comes back to do it anew is asked first, also after a reload.
   * What was typed isn't stored.
   */
  name?: string
}

interface What {
  /** What has a number of its own beside others, such as what is done for one customer. */
  about?: string
  /** What is asked for, in words; by default its content tells whether it is still the same. */
  as?: string
  /** The record isn't as it is to be, or no longer: others may have changed it since an earlier try was done. */
  isUndone?: boolean
  /** Told when it is on its way: the user may have been asked before. */
  onSent?: () => void
}

/**
 * Gives the way to ask for what must be done only once. Until the server has said that it is done, what is asked for again
 * has the same number, whatever was lost, refused or changed meanwhile; `forget` begins anew. Where it would be done again, the
 * user is asked first: by a server that doesn't know numbers, or as the form that knew it was left.
 */
export function useOnce({ byContent = false, lasting = false, name }: Options = {}) {
  const isStored = lasting || Boolean(name)
  /** The address says whose or what for it is. */
  const form = name ? `${name} ${location.hash}` : ''
  /** What isn't stored, or found no room there. A form keeps here what it was asked for with. */
  const here = new Map<string, Asked>()
  const stored = () => (isStored && readRecord('app_unanswered')) || []
  // Another window may have asked later.
  const all = () => new Map([...here, ...stored()])
  const own = (key: string) => (lasting ? all() : here).get(key)

  function keep(key: string, asked: Asked) {
    here.set(key, asked)
    if (!isStored) return
    const known = lasting ? all().set(key, asked) : new Map(stored()).set(key, { ...asked, tries: [{ as: '', at: asked.tries.at(-1)!.at }] })
    const isKnown = ([, { tries }]: [string, Asked]) => {
      const { as, at } = tries.at(-1)!
      return at > shopTime() - (as && keepsNumbers() ? numberKept : RETRIED)
    }
    try {
      writeRecord('app_unanswered', [...known].filter(isKnown))
      if (lasting) here.clear()
    } catch {
      // The storage is full: then the page has to remember.
    }
  }

  function dropStored(numbers: string[]) {
    const stays = ([, { number }]: [string, Asked]) => !numbers.includes(number)
    // Less than before has room in a full storage, too.
    if (!stored().every(stays)) writeRecord('app_unanswered', stored().filter(stays))
  }

  function drop(numbers: string[]) {
    for (const [key, { number }] of here) if (numbers.includes(number)) here.delete(key)
    dropStored(numbers)
  }

  const keyOf = ({ method, path }: Request, about = '', turn = 0) => `${isStored ? desk() : ''}${form}|${about}|${turn} ${method} ${path}`
  const tryOf = ({ body }: Request, as = JSON.stringify(body) ?? '') => ({ as, at: shopTime() })

  const isDoubted = (known: Asked | undefined): known is Asked => Boolean(known && isRetried(known.tries.at(-1)!.at))

  /** What may have been done is done again only if she says so. If its answer comes meanwhile, the same isn't asked for again. */
  async function makeSure({ number, tries }: Asked, { body }: Request, what?: string) {
    const { at } = tries.at(-1)!
    const sure = await isWantedAgain(number, at, name ?? what)
    if (sure === true) return
    if (sure && !lasting) {
      if (sure.body === JSON.stringify(body)) return sure.reply
      // It has done nothing.
      if (sure.reply.code !== 200) return
      notify.fail('还没有提交', `${timeOf(at)} 填写的已经成功，这次填写的还没有提交`, { timeout: 10_000 })
    }
    throw new Dropped()
  }

  async function sendNumbered<Data>(request: () => Promise<Reply<Data>>, { about, as, isUndone }: What, leaves: () => void) {
    /** Several things may be made at once, each with a number of its own. */
    let turn = 0
    const answered: string[] = []
    const reply = await numbered(async (made, send) => {
      const { repeatable } = made
      const [key, now] = [keyOf(made, about, turn++), tryOf(made, as)]
      const known = own(key)
      // Somebody has left the form without an answer.
      const left = known || repeatable ? undefined : all().get(key)
      const late = isDoubted(left) && await makeSure(left, made)
      if (late) return late
      // Switched on, off and on again, a record is changed three times.
      const isNext = (repeatable && isUndone) || ((repeatable || byContent) && known?.tries.at(-1)!.as !== now.as)
      const { number, tries } = known && !isNext ? known : { number: newNumber(), tries: [] }
      const asked = { number, tries: [...tries, now] }
      // Nobody is asked about a record that is changed twice.
      if (name && repeatable) here.set(key, asked)
      else keep(key, asked)
      leaves()
      const reply = await send({ ...made, number, attempt: tries.length })
      if (!isInDoubt(reply.code)) {
        // Whoever comes back to the form needn't be asked; in this one, the number stays until it is done.
        if (name) dropStored([number])
        endQuestion(number, made, reply)
      }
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
  }

  /** For a server that would do it again. */
  function sendKnowingly<Data>(request: () => Promise<Reply<Data>>, { about, as }: What, leaves: () => void) {
    let turn = 0
    return numbered(async (made, send) => {
      // Changing a record twice does no harm.
      if (made.repeatable) {
        leaves()
        return send(made)
      }
      const [key, now, number] = [keyOf(made, about, turn++), tryOf(made, as), newNumber()]
      const known = all().get(key)
      const before = known?.tries.at(-1)!.as
      const late = isDoubted(known) && (!byContent || before === now.as) && await makeSure(known, made, as && before)
      if (late) return late
      keep(key, { number, tries: [now] })
      leaves()
      const reply = await send(made)
      if (isInDoubt(reply.code)) return reply
      drop([number])
      endQuestion(number, made, reply)
      // That only this try has done nothing.
      if (known && reply.code !== 200) keep(key, known)
      return reply
    }, request)
  }

  return {
    async once<Data>(request: () => Promise<Reply<Data>>, what: What = {}): Promise<Reply<Data>> {
      const wait = lasting ? inTime : askToWait
      const { promise: sent, resolve: leaves } = Promise.withResolvers<void>()
      void sent.then(what.onSent)
      // A late answer isn't heard there: the next try gets it.
      if (keepsNumbers()) return sendNumbered(() => wait(request(), { sent }), what, leaves)
      return wait(sendKnowingly(request, what, leaves), { sent })
    },
    forget: () => here.clear(),
  }
}

/** Those that are open, by the number of what they are about: its answer closes them. */
const questions = new Map<string, AbortController>()

interface Answer {
  body?: string
  reply: Reply<any>
}

const endQuestion = (number: string, { body }: Request, reply: Reply<any>) => questions.get(number)?.abort({ body: JSON.stringify(body), reply } satisfies Answer)

/** Gives true, or the answer that has come meanwhile, if any. */
async function isWantedAgain(number: string, at: number, what?: string) {
  const answered = new AbortController()
  questions.set(number, answered)
  const isSure = await confirm({
    title: `${what ? `“${what}”` : '刚才的操作'}可能已经成功`, message: `${timeOf(at)} 服务器没有确认。请先核对，再决定是否再操作一次。`,
    ok: '再操作一次', danger: true,
  }, answered.signal).finally(() => questions.delete(number))
  return isSure || (answered.signal.reason as Answer | undefined)
}

/** Whoever doesn't want to may leave the page: the answer is told on the next one. */
async function askToWait<Answer>(answer: Promise<Answer>, { sent = Promise.resolve() }: { sent?: Promise<void> } = {}) {
  let end = () => {}
  void sent.then(() => {
    const clock = setTimeout(() => (end = notify.fail('请稍候', '服务器还没有回答，仍在处理', { timeout: 300_000 })), PATIENCE)
    end = () => clearTimeout(clock)
  })
  try {
    return await answer
  } finally {
    end()
  }
}

/** Sends a request with a number alone: the HTTP client may then repeat it when its answer is lost. */
export const withNumber = <Result>(request: () => Result, number = newNumber()) => numbered((asked, send) => send({ ...asked, number }), request)

/** Numbers a request that outlives its page. */
export const newNumber = () => Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join('')
