import { onScopeDispose, ref, shallowRef } from 'vue'
import { notify } from '#base/notify.ts'
import type { Id, Paged, Reply } from '#store/operation.ts'
import { inTime, outcomeOf } from './call.ts'

export type Reading<Data> = ReturnType<typeof useReading<Data>>

/** Reads what a page shows when it opens, and again when asked to; the user is told why it couldn't be read. */
export function useReading<Data>(read: () => Promise<Reply<Data>>) {
  const data = shallowRef<Data>()
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  /** Why there is nothing to show. */
  const reason = ref('')
  let newest = 0

  async function reload() {
    const request = ++newest
    state.value = 'loading'
    const outcome = await outcomeOf(read())
    if (request !== newest) return
    if (outcome.state === 'done') {
      data.value = outcome.data
      reason.value = '记录不存在或已被删除'
      state.value = 'ready'
    } else {
      reason.value = outcome.message || '内容没有读取成功'
      state.value = 'failed'
      notify.fail('失败', reason.value)
    }
  }
  reload()

  /** Reads again without a word: what is shown stays until there is something newer. */
  async function refresh() {
    if (state.value !== 'ready') return reload()
    const request = ++newest
    const outcome = await outcomeOf(read())
    if (request === newest && outcome.state === 'done') data.value = outcome.data
  }

  return { data, state, reason, reload, refresh }
}

/** Reads what a page goes on without: where it isn't given, or not soon, it comes as nothing. */
export async function ifGiven<Data>(request: Promise<Reply<Data>>): Promise<Reply<Data | undefined>> {
  const outcome = await outcomeOf(inTime(request))
  return { code: 200, message: '', data: outcome.state === 'done' ? outcome.data : undefined }
}

/** Reads again what others change, too: when it comes back to the screen, and every 30 seconds while it is on it. */
export function keepFresh(read: () => unknown) {
  const look = () => void (document.visibilityState === 'visible' && read())
  const clock = setInterval(look, 30_000)
  document.addEventListener('visibilitychange', look)
  onScopeDispose(() => {
    clearInterval(clock)
    document.removeEventListener('visibilitychange', look)
  })
}

/** Reads a board that others change, too. */
export function useBoard<Data>(read: () => Promise<Reply<Data>>) {
  const board = useReading(read)
  keepFresh(board.refresh)
  return board
}

/** Finds a record that can't be asked for by itself in the list of its kind. */
export async function rowWith<Row extends { id?: Id }>(id: Id, asked: Promise<Reply<Paged<Row>>>): Promise<Reply<Row>> {
  const reply = await asked
  return { ...reply, data: reply.data?.list.find((row) => row.id === id) as Row }
}

type Requests<Data> = { [Name in keyof Data]: Promise<Reply<Data[Name]>> }

/** Reads as one what is of no use without the rest. */
export async function together<Data extends object>(requests: Requests<Data>): Promise<Reply<Data>> {
  const replies = await Promise.all(Object.values<Promise<Reply>>(requests))
  const data = Object.fromEntries(Object.keys(requests).map((name, index) => [name, replies[index]!.data])) as Data
  return { ...(replies.find(({ code }) => code !== 200) ?? replies[0]!), data }
}
