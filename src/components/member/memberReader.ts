import { computed, ref, shallowRef } from 'vue'
import { notify } from '#base/notify.ts'
import { inTime, outcomeOf } from '#blocks/call.ts'
import { holdKeys } from '#blocks/keys.ts'
import { cardReader, GOODS_REFUSED } from '#store/components.ts'
import type { MemberCard } from '#store/memberList.ts'
import type { Id } from '#store/operation.ts'

/** Why goods could not be taken, with the server's code for it. */
export interface NoGoods {
  reason: string
  code?: number
}

/** What may be a card's code as well is told both reasons. */
export const refusalOf = (card: string, { reason, code }: NoGoods) => code === GOODS_REFUSED ? reason : `${card} ${reason}`

interface Options {
  scenes?: () => string | undefined
  /** Makes ready for a member that was read, such as brings along what was chosen; without success the one before stays. */
  accept?: (member: MemberCard) => Promise<unknown>
  /** Called with every member that was read. */
  done?: (member: MemberCard) => void
  /** Takes a number that is no member's, once the readings before have ended, or says why not. */
  otherwise?: (number: string, before: Promise<unknown>) => Promise<NoGoods | undefined>
}

export type MemberReader = ReturnType<typeof useMemberReader>

/** Reads members by card, identity or phone number, or by id. The one asked for last counts. */
export function useMemberReader({ scenes, accept, done, otherwise }: Options = {}) {
  const member = shallowRef<MemberCard>()
  /** What is being typed. */
  const number = ref('')
  /** What the server was last asked for. */
  const asked = ref('')
  /** Why the last reading gave no member. */
  const refusal = ref('')
  /** The readings that still count, in their order. */
  const open = shallowRef<number[]>([])
  const reading = computed(() => open.value.length > 0)
  let readings = 0
  /** The newest one that has found a member. */
  let found = 0
  let answers = Promise.resolve(true)
  /** Ends with all that is being read; false when some of it was refused. */
  const last = () => reading.value ? answers : Promise.resolve(true)

  function read(wanted: { card_number?: string; id?: Id }, onlyCard?: boolean) {
    const before = last()
    const answer = readAfter(before, wanted, onlyCard)
    answers = Promise.all([before, answer]).then(([isRead, state]) => isRead && (state === 'done' || state === 'stopped'))
    return answer
  }

  async function readAfter(before: Promise<unknown>, wanted: { card_number?: string; id?: Id }, onlyCard = false) {
    const turn = ++readings
    // What is scanned right after a card may be the first of her goods: only another member takes her place.
    open.value = otherwise && wanted.card_number ? [...open.value, turn] : [turn]
    refusal.value = ''
    const end = () => (open.value = open.value.filter((other) => other !== turn))
    const outcome = await outcomeOf(inTime(cardReader({ ...wanted, scenes: scenes?.() })))
    const isRead = outcome.state === 'done' && Number(outcome.data?.id) > 0
    /** Given up, or another member has shown her card since. */
    const isOver = () => {
      if (isRead && turn < found) end()
      return !open.value.includes(turn)
    }
    // A code of goods that were refused is still to be told of, whoever has shown her card meanwhile.
    if (isOver()) return otherwise && onlyCard && !isRead ? 'refused' : 'stopped'

    if (isRead) found = turn
    const isAccepted = !isRead || !accept || await accept(outcome.data)
    const mayBeOther = otherwise && !isRead && outcome.state !== 'failed' && !onlyCard && wanted.card_number
    const noGoods = mayBeOther ? await otherwise(mayBeOther, before) : undefined
    if (isOver()) return 'stopped'

    end()
    if (!isAccepted) return 'failed'
    if (mayBeOther && !noGoods) return 'stopped'
    if (isRead) {
      member.value = outcome.data
      // A page that reads its own member may still say what was done to her.
      if (!wanted.id) notify.ok('成功', outcome.message)
      done?.(outcome.data)
      return 'done'
    }
    asked.value = wanted.card_number ?? ''
    const reason = (outcome.state !== 'done' && outcome.message) || '没有找到会员'
    refusal.value = noGoods ? refusalOf(reason, noGoods) : reason
    // A number's refusal stands beside the field.
    if (wanted.id) notify.fail('失败', refusal.value)
    return outcome.state === 'failed' ? 'failed' : 'refused'
  }

  /** What is still being read no longer matters, unless a member was found: what was chosen is in her cart by now. */
  function stop() {
    open.value = open.value.filter((turn) => turn === found)
    refusal.value = ''
  }

  return {
    member, number, asked, reading, refusal, last,

    /** Reads the member with the number typed. The field is free for the next number at once. */
    async readNumber({ onlyCard = false } = {}) {
      const wanted = (asked.value = number.value)
      if (!wanted) return 'refused'
      number.value = ''
      const answer = read({ card_number: wanted }, onlyCard)
      // The amount that is typed meanwhile would be taken for another card.
      if (!onlyCard && !otherwise) holdKeys(answer.then(() => true))
      const state = await answer
      if (state === 'failed') number.value ||= wanted
      return state
    },

    /** Tells whether the member was read ('done'), or why not. */
    async readId(id: Id) {
      if (!(Number(id) > 0)) return
      // The page goes on with this member: another one must not stay on the screen.
      if (String(member.value?.id) !== String(id)) member.value = undefined
      return read({ id })
    },

    stop,

    forget() {
      open.value = []
      number.value = refusal.value = ''
      member.value = undefined
    },
  }
}
