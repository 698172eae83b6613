import { earnedOf, formatAmount } from '#shared/amount.ts'
import { findRecord, recordsOf } from '../../kit/records.ts'
import { whenPaid, type PaidBill } from '../../ledger/ledger.ts'
import { settingsFor } from './settings.ts'

/** What somebody earned by a label, with the label as it was. */
export interface LabelEarning {
  name: string
  quantity: number
  /** What one cost on the bill. */
  price: number
  label: string
  mode: number
  rate: number
}

// Who is on a bill was offered at the checkout, as the store wants it in that scene.
whenPaid(({ id, kind, member, staff, real, consumption, ...bill }, { db, store, ledger }) => {
  const earner = staff ? findRecord(db, 'staff', staff, store) : undefined
  if (!earner) return
  const position = findRecord(db, 'position', earner.position_id)
  const rates = Number(position?.prp_status) === 1 ? position : undefined
  const by = { earner: staff, member, document: id }
  // Her next settlement may find her in another one.
  const as = { position: position?.id }
  if (kind === 'Paidreg') ledger.earn({ ...by, scheme: 'card', amount: formatAmount(rates?.prp_open_card_reward), data: as })
  // Whoever serves a customer beyond her minutes earns by what she pays for that.
  const isOvertime = kind === 'deductDuration'
  if (!(consumption || isOvertime) || !real) return
  ledger.earn({ ...by, scheme: 'consume', base: real, amount: earnedOf(real, rates?.prp_consume_reward), data: { ...as, rate: rates?.prp_consume_reward } })

  const labels = recordsOf(db, 'rewardLabel', store).filter((label) => label.staff?.includes(staff))
  if (!labels.length) return
  const minutes = Number(settingsFor({ db, store }).mrc_timing_convert)
  for (const { line, goods, name, quantity, total, isTime } of soldOn(bill, isOvertime)) {
    for (const { prl_label_name: label, prl_mode, prl_label_price, prl_label_proportion } of labels.filter((each) => each.goods?.includes(goods))) {
      const mode = Number(prl_mode)
      const rate = formatAmount(mode === 1 ? prl_label_price : prl_label_proportion)
      const times = !isTime ? quantity : minutes ? Math.ceil(quantity / minutes) : 1
      const data: LabelEarning = { name, quantity: mode === 1 ? times : quantity, price: formatAmount(total / quantity), label, mode, rate }
      ledger.earn({ ...by, scheme: 'label', line, base: total, amount: mode === 1 ? formatAmount(rate * times) : earnedOf(total, rate), data: { ...as, ...data } })
    }
  }
})

/** What was paid for: goods and services, uses and minutes. */
const soldOn = ({ lines, gains }: Pick<PaidBill, 'lines' | 'gains'>, isTime: boolean) => [
  ...lines.map(({ id: line, ...sold }) => ({ ...sold, line, isTime })),
  ...(gains.cards ?? []).flatMap((change) => 'paid' in change && change.paid
    ? [{ line: undefined, goods: change.goods, name: change.name, quantity: change.amount, total: change.paid, isTime: change.unit === 'minute' }]
    : []),
].filter(({ quantity, total }) => quantity && total)
