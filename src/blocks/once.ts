import { watch } from 'vue'
import type { Id, Paged, Reply } from '#store/operation.ts'
import { inTime, outcomeOf } from './call.ts'

interface Asked<Made> {
  /** Knows the document that was asked for among others. */
  isIt: (made: Made) => boolean | Promise<boolean>
  /** The newest one until then; nothing where the user may not see them. */
  before: { id?: Id } | undefined
}

/**
 * Gives the way to make documents of which each must be made only once. When no answer tells of one, it is looked for among
 * those made since, which `latest` reads, the newest first; and again before anything else is sent. Where somebody waits at
 * the counter, the newest one is read ahead, as soon as `ahead` tells for whom the next will be.
 */
export function useOnce<Made extends { id: Id }>(latest: () => Promise<Reply<Paged<Made>>>, { ahead }: { ahead?: () => unknown } = {}) {
  let lost: Asked<Made> | undefined
  let newest: ReturnType<typeof readNewest> | undefined

  async function read() {
    const { code, data } = await inTime(latest())
    return code === 200 ? data?.list ?? [] : undefined
  }

  async function readNewest() {
    const made = await read()
    return made && { id: made[0]?.id }
  }

  if (ahead) {
    watch(ahead, (known) => {
      lost = undefined
      newest = known ? readNewest() : undefined
      newest?.catch(() => (newest = undefined))
    })
  }

  async function find({ isIt, before }: Asked<Made>) {
    if (!before) return
    const made = await read()
    if (!made) throw new Error('暂时查不到刚才的单据是否已经生成，请稍后再试')
    const end = made.findIndex(({ id }) => id === before.id)
    for (const one of made.slice(0, end < 0 ? undefined : end)) if (await isIt(one)) return one
  }

  return async function make<Data>(request: () => Promise<Reply<Data>>, isIt: Asked<Made>['isIt']): Promise<Reply<Data | null>> {
    const done = { code: 200, message: '', data: null }
    const earlier = lost && await find(lost)
    if (earlier) {
      lost = undefined
      return (await isIt(earlier)) ? done : { ...done, code: 0, message: '刚才的单据已经生成，请核对后再提交' }
    }
    const asked = { isIt, before: lost ? lost.before : await (newest ?? readNewest()) }
    newest = undefined
    const outcome = await outcomeOf(inTime(request()))
    if (outcome.state === 'done') lost = undefined
    if (outcome.state !== 'failed') return { ...done, ...outcome }
    lost = asked
    if (!await find(asked).catch(() => undefined)) {
      throw new Error(`没有收到服务器的回答，单据可能已经生成。${asked.before ? '重试前会再找一次，不会重复。' : '请先核对，再决定是否重试。'}`)
    }
    lost = undefined
    return done
  }
}
