import { formatAmount } from '#shared/amount.ts'
import type { Partner, PartnerKind } from '#store/partner.ts'

/** Members, staff and shareholders are partners alike; these are their pages' words. */
export interface Kind {
  title: string
  /** What one of them is called when she is added or changed. */
  noun: string
  /** The type of their levels. */
  levels: 1 | 2 | 3
  search: string
  /** What her name and her number are called. */
  name: string
  phone: string
}

export const kinds: Record<PartnerKind, Kind> = {
  member: { title: '会员合伙人', noun: '会员合伙人', levels: 1, search: '可搜索:合伙人姓名/合伙人手机号/会员卡号/会员姓名', name: '合伙人姓名', phone: '合伙人手机号' },
  staff: { title: '员工合伙人', noun: '员工合伙人', levels: 2, search: '可搜索:员工姓名/员工手机号/会员卡号/会员姓名', name: '员工姓名', phone: '员工合伙人手机号' },
  partner: { title: '股东合伙人', noun: '股东', levels: 3, search: '可搜索:股东电话/股东姓名/会员卡号/会员姓名', name: '股东姓名', phone: '股东手机号' },
}

export const levelTypes = [{ value: '1', label: '会员' }, { value: '2', label: '员工' }, { value: '3', label: '股东' }]

/** What she has earned and not asked for yet. */
export const owedTo = ({ ppi_total_partner_amount, ppi_take_partner_amount }: Partner) =>
  formatAmount(Number(ppi_total_partner_amount) - Number(ppi_take_partner_amount))
