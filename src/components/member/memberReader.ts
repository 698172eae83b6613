import { ref, shallowReactive, shallowRef } from 'vue'
import { notify } from '#base/notify.ts'
import { inTime, outcomeOf } from '#blocks/call.ts'
import { CARD_REFUSED, cardReader } from '#store/components.ts'
import type { MemberCard } from '#store/memberList.ts'
import type { Id } from '#store/operation.ts'

interface Options {
  scenes?: () => string | undefined
  /** Makes ready for a member that was read, such as brings along what was chosen. */
  accept?: (member: MemberCard) => Promise<unknown>
  /** Called with every member that was read. */
  done?: (member: MemberCard) => void
}

export type MemberReader = ReturnType<typeof useMemberReader>

/** Reads members by card, identity or phone number, or by id. The one asked for last counts. */
export function useMemberReader({ scenes, accept, done }: Options = {}) {
  const member = shallowRef<MemberCard>()
  /** What is being typed. */
  const number = ref('')
  /** What the server was last asked for. */
  const asked = ref('')
  /** Why the last reading gave no member. */
  const refusal = ref('')
  /** There is such a card, but it can't be used. */
  const isCard = ref(false)
  const reading = ref(false)
  let newest = 0
  /** The newest reading that has found a member. */
  let found = 0

  async function read(wanted: { card_number?: string; id?: Id }, tell: (reason: string) => void = (reason) => (refusal.value = reason)) {
    const turn = ++newest
    reading.value = true
    refusal.value = ''
    const outcome = await outcomeOf(inTime(cardReader({ ...wanted, scenes: scenes?.() })))
    if (turn !== newest) return 'stopped'
    const isRead = outcome.state === 'done' && Number(outcome.data?.id) > 0
    if (isRead) {
      found = turn
      await accept?.(outcome.data)
    }
    if (turn !== newest) return 'stopped'
    reading.value = false
    if (isRead) {
      // A page that reads again what she has shows it.
      const card = (member.value = shallowReactive(outcome.data))
      // A page that reads its own member may still say what was done to her.
      if (!wanted.id) notify.ok('成功', outcome.message)
      done?.(card)
      return 'done'
    }
    const reason = (outcome.state !== 'done' && outcome.message) || '没有找到会员'
    tell(reason)
    isCard.value = outcome.state === 'refused' && outcome.code === CARD_REFUSED
    // A number's refusal stands beside the field.
    if (wanted.id) notify.fail('失败', reason)
    return outcome.state === 'failed' ? 'failed' : 'refused'
  }

  function end() {
    newest++
    reading.value = false
    refusal.value = ''
  }

  return {
    member, number, asked, reading, refusal, isCard,

    /** Reads the member with a number. What it gives no member for is shown, unless it may be something else's (`tell`). */
    async readNumber(card_number: string, tell?: (reason: string) => void) {
      asked.value = card_number
      const state = await read({ card_number }, tell)
      if (state === 'failed') number.value ||= card_number
      return state
    },

    /** Tells whether the member was read ('done'), or why not. */
    async readId(id: Id) {
      if (!(Number(id) > 0)) return
      // The page goes on with this member: another one must not stay on the screen.
      if (String(member.value?.id) !== String(id)) member.value = undefined
      return read({ id })
    },

    /** What is still being read no longer matters, unless a member was found: what was chosen is in her cart by now. */
    stop() {
      if (found !== newest) end()
    },

    forget() {
      end()
      number.value = ''
      member.value = undefined
    },
  }
}
