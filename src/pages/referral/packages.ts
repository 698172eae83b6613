import { formatAmount } from '#shared/amount.ts'
import type { RecordText } from '#blocks/list.ts'
import { showMoney } from '#blocks/units.ts'
import { giftWords } from '#components/gifts/gifts.ts'
import type { BenefitPackage, PackageList } from '#store/market.ts'
import type { Gifts } from '#store/qvCoupon.ts'

/** All that a level can grant, also what its page doesn't show. */
export const packageLists = ['new', 'one', 'two', 'three'].flatMap((who) => ['Bind', 'FirstConsume', 'Consume'].map((occasion) => `${who}${occasion}PackageData`)) as PackageList[]

/** What an agent earns by a package: an amount, a part of what was paid, or both. */
export const commissionWords = ({ pmp_fxzx_amount, pmp_fxzx_proportion }: BenefitPackage) =>
  [formatAmount(pmp_fxzx_amount) && showMoney(pmp_fxzx_amount), formatAmount(pmp_fxzx_proportion) && `${pmp_fxzx_proportion}%`].filter(Boolean).join(' + ')

export const packageText = (row: BenefitPackage & Gifts): RecordText => ({
  heading: row.pmp_name, figure: commissionWords(row), lines: [['赠送 ', giftWords(row, row.pmp_give_balance, row.pmp_give_integral)]],
})
