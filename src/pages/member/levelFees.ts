// What a level costs its members at set times.
import { formatAmount, isAmount } from '#shared/amount.ts'
import { now } from '#base/clock.ts'
import { formatTime } from '#blocks/time.ts'
import { storeUnits } from '#blocks/units.ts'
import type { LevelFee } from '#store/memberLevel.ts'

export const cycles = [
  { value: '1', label: '一次性' },
  { value: '2', label: '每天' },
  { value: '3', label: '每周' },
  { value: '4', label: '每月' },
  { value: '5', label: '每年' },
]
export const weekdays = [...'一二三四五六日'].map((day, index) => ({ value: String(index + 1), label: `星期${day}` }))

export function deductions() {
  const { balance, points } = storeUnits()
  return [
    { value: '1', label: `扣除${balance}` },
    { value: '2', label: `扣除${points}` },
    { value: '3', label: `${balance}清零` },
    { value: '4', label: `${points}清零` },
  ]
}

/** What is typed for a kind of deduction; nothing where all is taken. */
export const amountLabel = (deduction: string) => ({ 1: '扣除金额', 2: `扣除${storeUnits().points}` })[deduction]

export const blankFee = () => ({
  cycle: '1',
  /** Of a fee that is taken once. */
  at: null as number | null,
  week: '1',
  month: '1',
  day: '1',
  time: '',
  deduction: '1',
  amount: '',
})
export type FeeDraft = ReturnType<typeof blankFee>

/** Whether a fee is being composed. */
export const isBegun = ({ cycle, at, time, deduction, amount }: FeeDraft) =>
  Boolean((cycle === '1' ? at : time) || (amountLabel(deduction) && amount))

/** The second that stands for when a fee is due. A month, or a year, that has the day: otherwise the 31st would become the 1st. */
function secondOf({ cycle, at, month, day, time }: FeeDraft, from: Date) {
  if (cycle === '1') return at ?? undefined
  if (!time) return
  const [hours, minutes] = time.split(':').map(Number)
  const today = [from.getFullYear(), from.getMonth(), from.getDate()] as const
  for (let later = 0; later < 9; later++) {
    const [year, inMonth, onDay] =
      cycle === '4' ? [today[0], today[1] + later, Number(day)]
      : cycle === '5' ? [today[0] + later, Number(month) - 1, Number(day)]
      : today
    const date = new Date(year, inMonth, onDay, hours, minutes)
    if (date.getDate() === onDay) return Math.floor(date.getTime() / 1000)
  }
}

/** The fee, or why it can't be one. */
export function feeOf(draft: FeeDraft, today = new Date(now() * 1000)): LevelFee | string {
  const second = secondOf(draft, today)
  if (!second) return '请选择具体时间！'
  if (draft.cycle === '1' && second * 1000 < today.getTime()) return '具体时间不得大于当前时间,请重新选择'
  const takesAmount = amountLabel(draft.deduction)
  if (takesAmount && !isAmount(draft.amount)) return `${takesAmount}为非负两位以内小数`
  if (takesAmount && !(formatAmount(draft.amount) > 0)) return '扣除的应大于0！'
  return {
    id: 0, level_id: 0, lsr_cycle: draft.cycle, lsr_week: draft.week, lsr_time: String(second),
    lsr_deduct_type: draft.deduction, lsr_deduct_amount: takesAmount ? draft.amount : 0,
  }
}

export function feeText({ lsr_cycle, lsr_week, lsr_time, lsr_deduct_type, lsr_deduct_amount }: LevelFee) {
  const { money, points } = storeUnits()
  const time = formatTime(lsr_time, 'HH:mm')
  const day = `${Number(formatTime(lsr_time, 'DD'))}日`
  const when: Record<string, string> = {
    1: formatTime(lsr_time, 'YYYY-MM-DD HH:mm'),
    2: `每天 ${time}`,
    3: `每${weekdays[Number(lsr_week) - 1]?.label} ${time}`,
    4: `每月${day} ${time}`,
    5: `每年${formatTime(lsr_time, 'MM')}月${day} ${time}`,
  }
  const unit: Record<string, string> = { 1: money, 2: points }
  const what = deductions().find(({ value }) => value === String(lsr_deduct_type))?.label
  return `${when[lsr_cycle]}, ${what}${unit[lsr_deduct_type] ? lsr_deduct_amount + unit[lsr_deduct_type]! : ''}`
}
