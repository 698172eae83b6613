/*
 * Wraps useRecordForm for rules that carry gifts. Reading and starting blank both merge the
 * caller's rule with the three gift lists into one record to edit, and saving splits them apart
 * again; the remaining options pass through unchanged.
 */
import { useRecordForm } from '#blocks/form.ts'
import type { Id, Reply } from '#store/operation.ts'
import type { GiftData, Gifts } from '#store/qvCoupon.ts'
import { giftsIn } from './gifts.ts'

type FormOptions<Rule extends object> = Parameters<typeof useRecordForm<unknown, Rule & Gifts, unknown>>[0]

interface GiftRule<Rule extends object, Read> extends Pick<FormOptions<Rule>, 'noun' | 'title' | 'id' | 'groups' | 'check' | 'texts' | 'next'> {
  read: (id: Id) => Promise<Reply<Read>>
  /** The rule in what was read; its gifts stand beside it. */
  rule: (read: Read) => Rule
  blank: () => Rule
  save: (rule: Rule & GiftData) => Promise<Reply>
}

/** A form for a rule that gives something. */
export function useGiftRule<Rule extends object, Read extends Gifts>({ rule, blank, save, ...options }: GiftRule<Rule, Read>) {
  return useRecordForm<Read, Rule & Gifts, unknown>({
    ...options,
    from: (read) => ({ ...rule(read), ...giftsIn(read) }),
    blank: () => ({ ...blank(), ...giftsIn() }),
    // The lists leave the record under their editing names and go out under the request's names,
    // so `own` holds the rule alone.
    save: ({ coupon: couponData, count: countData, timing: TimingData, ...own }) => save({ ...own as unknown as Rule, couponData, countData, TimingData }),
  })
}
