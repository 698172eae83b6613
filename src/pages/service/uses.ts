import { notify } from '#base/notify.ts'
import { call } from '#blocks/call.ts'
import { typingRests } from '#blocks/keys.ts'
import { getLimitCount, type CountCard } from '#store/deductCount.ts'

/** Sets how many uses are deducted of a card. None, when it holds fewer or its limit is reached; the server has the last word. */
export async function setUses(card: CountCard, uses: number) {
  card.mrc_deductcount = uses
  // The first digits of the next customer's card are no number of uses.
  await typingRests()
  if (card.mrc_deductcount !== uses) return
  if (!(await areAllowed(card, uses)) && card.mrc_deductcount === uses) card.mrc_deductcount = 0
}

async function areAllowed({ id, mrc_count, mrc_limitTime, mrc_limitCount }: CountCard, uses: number) {
  if (uses > Number(mrc_count)) {
    notify.fail('超出购买数量')
    return false
  }
  if (!uses || Number(mrc_limitTime) === 1 || !Number(mrc_limitCount)) return true
  const reply = await call(getLimitCount({ record_id: id, mrc_limitTime, mrc_limitCount, currentCount: uses }), { title: '注意' })
  if (reply?.data?.status) notify.fail('注意', reply.data.msg)
  return !reply?.data?.status
}
