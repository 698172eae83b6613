/*
 * Gives the demo stores invoice titles and invoices. For each store it keeps a title per buyer,
 * then hands the buyers two bills apiece from the oldest that can be invoiced. The bills have to
 * be booked before this runs, as it makes none itself.
 */
import type { Demo } from '../demo.ts'
import { billsWithIncome, canBeInvoiced, invoiceBills } from './invoices.ts'

const buyers = [
  { type: '1', name: '沈清禾', phone: '19900000001', email: 'shen@example.com', card: '10001' },
  {
    type: '2', name: '杭州云栖文化创意有限公司', phone: '0571-88880001', email: 'caiwu@yunqi.com', card: '10001',
    identification_number: '91330106MA2B00001X', bank: '中国工商银行杭州西湖支行', bank_number: '1202020209900012345', address: '浙江省杭州市西湖区文三路 100 号',
  },
  { type: '2', name: '浙江省茶文化研究会', phone: '0571-88880002', email: 'office@tea.org', card: '', identification_number: '51330000500000002U' },
]

export const invoices: Demo = {
  history({ db, desk, at, known, ownTo, stores }) {
    for (const store of stores) {
      for (const { card, ...buyer } of buyers) {
        // The empty texts come first, so a buyer's own fields replace them and the rest are still
        // present.
        const fields = { identification_number: '', bank: '', bank_number: '', address: '', ...buyer }
        const owner = card ? known(card) : 0
        desk.now = at(30, 11)
        ownTo(store, 'invoiceTitle', { ...prefixed('prt', fields), prt_member_id: owner })
      }
      // The oldest bills: what was sold lately is still to be invoiced. The last invoice was asked for by a member, and waits.
      const bills = db.prepare(`SELECT id FROM ${billsWithIncome} WHERE store = ? AND ${canBeInvoiced} ORDER BY at LIMIT 6`).all(store).map(({ id }) => Number(id))
      for (const [index, { card, name, ...buyer }] of buyers.entries()) {
        // With five bills the buyers get 2, 2 and 1; with four the third gets none and is skipped.
        const chosen = bills.slice(index * 2, index * 2 + 2)
        if (!chosen.length) continue
        // The first two are issued, with the numbers 00123450 and 00123451; the third has status 0
        // and neither code nor number.
        const isIssued = index < 2
        invoiceBills(db, { store, now: at(3 - index, 14) }, chosen, {
          ...prefixed('pr', { identification_number: '', bank: '', bank_number: '', address: '', ...buyer }), pr_title_name: name, pr_member_id: card ? known(card) : 0,
          pr_status: isIssued ? 1 : 0, pr_invoice_code_info: isIssued ? '033002300111' : '', pr_invoice_number: isIssued ? `0012345${index}` : '',
        })
      }
    }
  },
}

/**
 * With prt, a field called phone becomes prt_phone. It stands below its use, which works because
 * history is called only after the module has loaded.
 */
const prefixed = (prefix: string, fields: object) => Object.fromEntries(Object.entries(fields).map(([name, value]) => [`${prefix}_${name}`, value]))
