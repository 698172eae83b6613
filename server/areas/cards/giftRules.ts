import type { Id, Operation } from '#store/operation.ts'
import type { GiftData, Gifts } from '#store/qvCoupon.ts'
import { servePlain, type PlainOperations } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import type { KindName, Kinds, Stored } from '../../kit/records.ts'
import { declareGiver, giftIds, giftRecords, type GiftIds } from './gifts.ts'

/** Not all operations write the minutes with a capital letter. */
type SentGifts = GiftData & { timingData?: GiftData['TimingData'] }

interface GiftRule<Kind extends KindName, Part extends string> {
  /** What a refusal calls a rule. */
  nameOf: (rule: Stored<Kind>) => string
  /** Gives the rule as this part of its reply, beside the gifts. */
  read: Operation<{ id: Id }, Gifts & Record<Part, Partial<Kinds[Kind]>>> | Operation<Id, Gifts & Record<Part, Partial<Kinds[Kind]>>>
  part: Part
  save: Operation<Partial<Kinds[Kind]> & SentGifts, unknown>
}

/** Answers the operations of a plain kind whose records give coupons and packages. */
export function serveGiftRule<Kind extends KindName, Part extends string, Query = void, Choice = void>(
  { nameOf, read, part, save, ...kind }: GiftRule<Kind, Part> & Omit<PlainOperations<Kind, Gifts, Query, Choice>, 'read' | 'save' | 'show'>,
) {
  const rules = servePlain({ ...kind, show: (rule, { db }) => giftRecords(db, rule as GiftIds) } as PlainOperations<Kind, Gifts, Query, Choice>)
  declareGiver(kind.kind, nameOf)

  serve(read as Operation<unknown, unknown>, (id, context) => {
    const { coupon, count, timing, ...rule } = rules.read(id, context)
    return { [part]: rule, coupon, count, timing }
  })
  serve(save, ({ couponData: coupon, countData: count, TimingData, timingData: timing = TimingData, ...rule }, context) =>
    rules.save({ ...rule, ...giftIds({ coupon, count, timing }) } as Partial<Kinds[Kind]>, context))
  return rules
}
