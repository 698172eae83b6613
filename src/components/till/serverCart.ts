import { reactive, ref, type Ref } from 'vue'
import { useBusy } from '#blocks/busy.ts'
import { call, outcomeOf, type Texts } from '#blocks/call.ts'
import { notify } from '#base/notify.ts'
import type { Reply } from '#store/operation.ts'

interface Options<Content> {
  /** Asks for the whole cart as the page needs it now; for nothing while there is none, such as before a member was read. */
  read: () => Promise<Reply<Content | null | undefined>> | undefined
  empty: () => Content
}

/**
 * A cart that the server keeps. Its changes are sent one after another, then it is read again, so that what was refused
 * is back as it was. Only the newest reading is shown.
 */
export function useServerCart<Content>({ read, empty }: Options<Content>) {
  const content = ref(empty()) as Ref<Content>
  const state = ref<'loading' | 'ready' | 'failed'>('ready')
  const reason = ref('')
  const { busy, oneAtATime } = useBusy()
  let changes: Promise<unknown> = Promise.resolve()
  let reading = changes
  let newest = 0
  let refusals = 0

  function load() {
    reading = readAfterChanges(++newest)
    return settled()
  }

  async function readAfterChanges(turn: number) {
    state.value = 'loading'
    await changes
    if (turn !== newest) return
    const request = read()
    const outcome = request && (await outcomeOf(request))
    if (turn !== newest) return
    if (!outcome || outcome.state === 'done') {
      content.value = outcome?.data ?? empty()
      state.value = 'ready'
    } else {
      reason.value = outcome.message || '购物车没有读取成功'
      state.value = 'failed'
    }
  }

  /** Until the screen shows what the server has. */
  async function settled() {
    let seen
    while (seen !== reading) await (seen = reading)
  }

  async function isWhole() {
    const before = refusals
    await settled()
    if (refusals > before) return false
    if (state.value === 'failed') await load()
    if (state.value === 'failed') notify.fail('失败', reason.value)
    return state.value === 'ready'
  }

  return reactive({
    content,
    /** Failed: what is shown may not be what the server has. */
    state,
    reason,
    load,

    /** Sends a change. Gives the reply when the server has made it and the cart has been read again. */
    async change<Payload, Data>(operation: (payload: Payload) => Promise<Reply<Data>>, payload: Payload, texts?: Texts<Data>) {
      const answer = changes.then(async () => {
        const reply = await call(operation(payload), texts)
        if (!reply) refusals++
        return reply
      })
      changes = answer
      await load()
      return answer
    },

    /** Shows an empty cart until that of the next customer has been read. */
    clear() {
      content.value = empty()
      return load()
    },

    /**
     * Does something with the whole cart, such as taking the payment, once every change has arrived; not when the server
     * refused one of them meanwhile. Then the cart is read again.
     */
    async finish(task: () => Promise<unknown>) {
      if (!(await oneAtATime(isWhole))) return
      await task()
      load()
    },

    /** Whether that still waits for changes. */
    finishing: busy,
  })
}

export type ServerCart = Pick<ReturnType<typeof useServerCart>, 'state' | 'reason' | 'load'>
