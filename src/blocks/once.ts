import { notify } from '#base/notify.ts'
import { readRecord } from '#base/storage.ts'
import { numbered, type Reply, type Request } from '#store/operation.ts'

/** Whether the server does once what it is asked for with a number. */
export const keepsNumbers = () => Boolean(readRecord('app_user_info')?.keeps_numbers)

/** What the user is told when no answer came. */
export const lostText = () => keepsNumbers()
  ? '没有收到服务器的回答。请再试一次，不会重复。'
  : '没有收到服务器的回答，可能已经成功。请先核对，再决定是否重试。'

/**
 * Gives the way to ask for what must be done only once. Until the server has said that it is done, what is asked for again
 * has the same number, whatever was lost, refused or changed meanwhile; `forget` begins anew. With `byContent` something else is
 * no change of it but the next thing, such as another member that is chosen.
 */
export function useOnce({ byContent = false } = {}) {
  const asked = new Map<string, { number: string; content?: string }>()
  /** Several things may be made at once, each with a number of its own. */
  let turn = 0
  let isChanged = false

  function numberOf({ method, path, body, repeatable }: Request) {
    const content = JSON.stringify(body) ?? ''
    // The same record changed in another way is another change.
    const key = `${turn++} ${method} ${path} ${repeatable || byContent ? content : ''}`
    const earlier = asked.get(key)
    isChanged ||= earlier?.content !== undefined && earlier.content !== content
    const { number } = earlier ?? { number: newNumber() }
    asked.set(key, { number, content })
    return number
  }

  return {
    async once<Data>(request: () => Promise<Reply<Data>>): Promise<Reply<Data>> {
      turn = 0
      isChanged = false
      const reply = await numbered(numberOf, request)
      // Who is refused knows that nothing was done so far.
      if (reply.code === 400) for (const each of asked.values()) each.content = undefined
      if (reply.code !== 200) return reply
      asked.clear()
      if (reply.repeated && isChanged) notify.fail('注意', '先前提交的内容已经生效，之后的更改没有保存', { timeout: 10_000 })
      return reply
    },
    forget: () => asked.clear(),
  }
}

/** Numbers a request that outlives its page. */
export const newNumber = () => Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join('')
