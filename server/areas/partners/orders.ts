/*
 * Answers two paged lists: dividends that partners earned from bills, and bills of the kind
 * partnerPay. Both turn the query into conditions, fetch one page of rows, then shape each row for
 * the client and convert its amounts with yuan. A dividend shows the rate and level name saved
 * with it, but the partner's present name.
 */
import { paymentMethods } from '#shared/paymentMethods.ts'
import { payStatusData, returnStatusData } from '#store/invoice.ts'
import * as partner from '#store/partner.ts'
import { conditionsOf, since, until } from '../../http/filters.ts'
import { serve } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { whole } from '../../kit/input.ts'
import { anyOf, pageOfRows } from '../../kit/lists.ts'
import { storedStore } from '../../kit/stores.ts'
import { yuan } from '../../ledger/amounts.ts'
import { isCustomer } from '../bills/bills.ts'
import type { DividendTerms } from './earning.ts'
import { isPartnerFound, partners } from './partners.ts'

serve(partner.getIncome, (query, context) => {
  const { db } = context
  // The LEFT JOIN keeps a dividend whose member row is gone; her phone is then empty. A name is
  // sought among customers, and among partners only while no partner_id is given, as otherwise the
  // chosen partner's own name would match all of her rows.
  const { rows, page } = pageOfRows(db, {
    columns: 'bills.*, phone, earner, base, earnings.amount, earnings.data terms',
    from: 'earnings JOIN bills ON bills.id = document LEFT JOIN members ON members.id = earnings.member', order: 'earnings.at DESC, earnings.id DESC',
  }, [
    [`scheme = 'partner'`], ['earnings.state > 0'],
    ...conditionsOf(query, {
      partner_id: 'earner', name: (wanted) => anyOf([isCustomer(wanted), !whole(query.partner_id) && isPartnerFound('earner', wanted)]), invoiceCode: ['code'], amountStatus: false, typeStatus: false, selectStoreData: false,
    }, context),
  ], query)
  return {
    list: rows.map(({ code, card, name, phone, store, at, earner, base, amount, terms }: Row) => {
      // Read from the earning and not from the level: a dividend credited at 10 still shows 10
      // after the level was raised to 20.
      const { rate, level }: DividendTerms = JSON.parse(terms)
      // Whoever has earnings keeps her record when she is removed, so an earner can still be
      // looked up here.
      const { ppi_partner_name, ppi_member_mobile, ppi_type } = partners.find(earner, context)
      return {
        pmi_invoice_code: code, pmi_member_card_num: card, pmi_member_name: name, pmi_member_mobile: phone ?? '', pmi_real_consume_amount: yuan(base),
        pmi_income_amount: yuan(amount), pmi_income_ratio: rate, created_at: at, store: { name: storedStore(db, store).name },
        partner: { ppi_partner_name, ppi_member_mobile, ppi_type, level: { ppl_name: level } },
      }
    }),
    page,
  }
})

serve(partner.getRecordList, (query, context) => {
  const { db } = context
  // The id settles the order of bills made in the same second, so rows don't shift between pages.
  const { rows, page } = pageOfRows(db, { from: 'bills', order: 'at DESC, id DESC' }, [
    [`kind = 'partnerPay'`],
    ...conditionsOf(query, { userId: 'operator', searchSerm: ['code'], payStatus: 'state', created_at: since('at'), updated_at: until('at') }, context),
  ], query)
  return {
    list: rows.map((row: Row) => {
      // A bill may have several payments: their names are joined into one text, and the wxPay
      // amount is shown apart, 0 if there is none.
      const paid = db.sql.all`SELECT method, amount FROM payments WHERE document = ${row.id}`
      // State 4 goes out as '0', the others as their own number. The label is sought by the stored
      // state, so each state needs an entry in payStatusData, as each method does in
      // paymentMethods.
      return {
        sc_invoiceCode: row.code, pmi_member_card_num: row.card, sc_memberName: row.name, sc_handleMoneyCount: yuan(row.due), sc_realMoneyCount: yuan(row.real),
        sc_pay_status: row.state === 4 ? '0' : String(row.state), sc_pay_status_label: payStatusData.find(({ value }) => value === row.state)!.label, sc_refund_type_label: returnStatusData[0]!.text,
        sc_consumePayType: paid.map(({ method }) => paymentMethods.find(({ key }) => key === method)!.name).join('、'),
        sc_wechatPaymentCount: yuan(paid.find(({ method }) => method === 'wxPay')?.amount ?? 0), store: { name: storedStore(db, row.store).name }, created_at: row.at,
      }
    }),
    page,
  }
})
