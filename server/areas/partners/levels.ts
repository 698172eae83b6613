/*
 * Keeps the levels that partners are put on and works out the percentage a level pays. Listing,
 * reading and removing are served from one record definition, while saving has a handler that
 * settles type and bands first and then uses the same store. rateOf takes a stored level and, for
 * type 2 alone, picks a band by what was paid.
 */
import { formatAmount } from '#shared/amount.ts'
import * as partner from '#store/partner.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import { amount, records, text, whole } from '../../kit/input.ts'
import { hasRecord } from '../../kit/records.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    partnerLevel: partner.PartnerLevel
  }
}

/** Whose partners have a level, by its type. */
export const kindsOfLevels: Record<string, partner.PartnerKind> = { 1: 'member', 2: 'staff', 3: 'partner' }

const isRate = (value: unknown) => amount(value) <= 100

const levels = servePlain({
  kind: 'partnerLevel',
  list: partner.getListData, all: partner.getLevelList, read: partner.getItemData, remove: partner.delAll,
  filters: { status: 'ppl_status', type: 'ppl_type', levelName: ['ppl_name'] },
  blank: {
    ppl_type: '1', ppl_status: '1', ppl_upgrade_property: '1', ppl_all_member_quantity: '0', ppl_pay_member_quantity: '0', ppl_one_consume_full_amount: '0.00',
    ppl_one_recharge_full_amount: '0.00', ppl_member_pay_amount: '0', ppl_partner_amount: '0', ppl_partner_proportion: '0', levelBind: [],
  },
  needs: { ppl_name: '请输入名称' },
  numbers: [
    'ppl_all_member_quantity', 'ppl_pay_member_quantity', 'ppl_one_consume_full_amount', 'ppl_one_recharge_full_amount', 'ppl_member_pay_amount', 'ppl_pay_amount',
    'ppl_partner_amount', 'ppl_partner_proportion',
  ],
  // The first text found is the answer, and false means no objection. The level's own percentage
  // and those of its bands pass the same test: 100 is accepted, 101 isn't.
  wrong: ({ ppl_type, ppl_status, ppl_partner_proportion, levelBind }) =>
    !kindsOfLevels[text(ppl_type)] ? '请选择级别类别'
    : !['1', '-1'].includes(text(ppl_status)) ? '请选择开启或关闭'
    : ![ppl_partner_proportion, ...levelBind!.map((band) => band.ppc_staff_proportion)].every(isRate) && '请输入正确的分红比列',
  // A partner who left with earnings still has a record that names the level, so she keeps it from
  // being removed too.
  kept: ({ id }, { db }) => hasRecord(db, 'partner', { ppi_level_id: id }) && '该等级已有合伙人，不能删除，可以改为关闭',
})

// Partners have levels of their own kind: it stays as it was made. Staff rises by conditions alone.
serve(partner.setData, ({ staffItem, levelBind: _, ppl_type, ...level }, context) => {
  // For a stored level the sent type is ignored, because a partner's kind has to match the type of
  // her level.
  const type = whole(level.id) ? levels.find(level.id, context).ppl_type : ppl_type
  levels.save({
    ...level, ppl_type: type, ...Number(type) === 2 && { ppl_upgrade_property: '1' }, ...staffItem && { levelBind: bandsIn(staffItem) },
  }, context)
})

const bandsIn = (sent: unknown) => records<partner.DividendBand>(sent).map(({ id, ppc_staff_min_amount, ppc_staff_max_amount, ppc_staff_proportion }) => ({
  id, ppc_type: 'staff' as const, ppc_staff_min_amount: amount(ppc_staff_min_amount), ppc_staff_max_amount: amount(ppc_staff_max_amount), ppc_staff_proportion: amount(ppc_staff_proportion),
}))

/** The percentage that partners of a level earn; for staff by what their linked members have paid so far. */
export function rateOf({ ppl_type, ppl_partner_proportion, levelBind = [] }: partner.PartnerLevel, performance: () => number) {
  if (Number(ppl_type) !== 2) return formatAmount(ppl_partner_proportion)
  if (!levelBind.length) return 0
  // Summed only now, since a level without bands doesn't need it.
  const paid = performance()
  const fitting = levelBind.filter((band) => Number(band.ppc_staff_min_amount) <= paid && paid <= Number(band.ppc_staff_max_amount))
  // Limits are inclusive, so bands may share one: with 0 to 100 at 1 and 100 to 200 at 5, exactly
  // 100 fits both and the higher minimum gives 5.
  return formatAmount(fitting.toSorted((a, b) => Number(b.ppc_staff_min_amount) - Number(a.ppc_staff_min_amount))[0]?.ppc_staff_proportion)
}
