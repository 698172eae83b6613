import type { Id, Paged, Reply } from '#store/operation.ts'
import { inTime, outcomeOf } from './call.ts'

interface Asked<Made> {
  /** Knows the document that was asked for among others. */
  isIt: (made: Made) => boolean
  /** The newest one until then. */
  before: Id | undefined
}

/**
 * Gives the way to make documents of which each must be made only once. When no answer tells of one, it is looked for among
 * those made since, which `latest` reads, the newest first; and again before anything else is sent.
 */
export function useOnce<Made extends { id: Id }>(latest: () => Promise<Reply<Paged<Made>>>) {
  let lost: Asked<Made> | undefined

  async function read() {
    const { code, message, data } = await inTime(latest())
    if (code !== 200) throw new Error(message)
    return data?.list ?? []
  }

  async function find({ isIt, before }: Asked<Made>) {
    const made = await read()
    const end = made.findIndex(({ id }) => id === before)
    return made.slice(0, end < 0 ? undefined : end).find(isIt)
  }

  return async function make(request: () => Promise<Reply>, isIt: Asked<Made>['isIt']): Promise<Reply> {
    const done = { code: 200, message: '', data: null }
    const earlier = lost && await find(lost)
    if (earlier) {
      lost = undefined
      return isIt(earlier) ? done : { ...done, code: 0, message: '刚才的单据已经生成，请核对后再提交' }
    }
    const asked = { isIt, before: lost ? lost.before : (await read())[0]?.id }
    const outcome = await outcomeOf(inTime(request()))
    if (outcome.state === 'done') lost = undefined
    if (outcome.state !== 'failed') return { ...done, ...outcome }
    lost = asked
    if (!await find(asked).catch(() => undefined)) throw new Error('没有收到服务器的回答，单据可能已经生成。重试前会再找一次，不会重复。')
    lost = undefined
    return done
  }
}
