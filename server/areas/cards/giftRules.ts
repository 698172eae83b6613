import type { Id, Operation } from '#store/operation.ts'
import type { GiftData, Gifts } from '#store/qvCoupon.ts'
import { servePlain, type PlainOperations } from '../../http/plainRecords.ts'
import { serve, type Context } from '../../http/serve.ts'
import { findRecord, type Field, type KindName, type Kinds, type Stored } from '../../kit/records.ts'
import { declareGiver, giftIds, giftRecords, type GiftIds } from './gifts.ts'

/** Not all operations write the minutes with a capital letter. */
type SentGifts = GiftData & { id?: Id; timingData?: GiftData['TimingData']; level?: unknown }

interface GiftRule<Kind extends KindName, Part extends string> {
  /** What a refusal calls a rule. */
  nameOf: (rule: Stored<Kind>) => string
  /** Gives the rule as this part of its reply, beside the gifts. */
  read: Operation<{ id: Id }, Gifts & Record<Part, Partial<Kinds[Kind]>>> | Operation<Id, Gifts & Record<Part, Partial<Kinds[Kind]>>>
  part: Part
  save: Operation<Partial<Kinds[Kind]> & SentGifts, unknown>
  /** The field with the id of the level that it gives or is meant for: pages read the level with the rule. */
  level?: Field<Kind>
}

/** Answers the operations of a plain kind whose records give coupons and packages. */
export function serveGiftRule<Kind extends KindName, Part extends string, Query = void, Choice = void>(
  { nameOf, read, part, save, level: levelField, ...kind }: GiftRule<Kind, Part> & Omit<PlainOperations<Kind, Gifts, Query, Choice>, 'read' | 'save' | 'show'>,
) {
  // What it was sold with is for the codes that are out there, not for the next ones.
  const show = (rule: Stored<Kind>, { db }: Context) =>
    ({ ...giftRecords(db, { ...rule as GiftIds, sold: undefined }), ...(levelField && { level: findRecord(db, 'memberLevel', rule[levelField]) }) })
  const rules = servePlain({ ...kind, show } as PlainOperations<Kind, Gifts, Query, Choice>)
  declareGiver(kind.kind, nameOf, levelField)

  serve(read as Operation<unknown, unknown>, (id, context) => {
    const { coupon, count, timing, ...rule } = rules.read(id, context)
    return { [part]: rule, coupon, count, timing }
  })
  serve(save, ({ couponData: coupon, countData: count, TimingData, timingData: timing = TimingData, level: _, ...rule }, context) =>
    rules.save({ ...rule, ...giftIds({ coupon, count, timing }) } as Partial<Kinds[Kind]>, context))
  return rules
}
