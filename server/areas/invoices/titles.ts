/*
 * Keeps the titles that invoices are made out to, each tied to a member by prt_member_id or to
 * nobody when that is 0. The common handlers list, read, save and remove them, with the checks and
 * the member's details supplied here. A separate request picks the titles for one member, and
 * erasing a member takes hers along.
 */
import * as receipt from '#store/receipt.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import { whole } from '../../kit/input.ts'
import { findMember, whenErased } from '../members/members.ts'
import { isFound } from '../members/memberSearch.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    invoiceTitle: receipt.InvoiceTitle
  }
}

const titles = servePlain({
  kind: 'invoiceTitle', ownByStore: true,
  list: receipt.getListData, read: receipt.getItemData, save: receipt.setData, remove: receipt.delAll,
  filters: { type: 'prt_type', name: (wanted, column) => isFound(column('prt_member_id'), wanted), nameParams: ['prt_name', 'prt_email'], nomember: false },
  blank: { prt_member_id: 0, prt_type: '1', prt_identification_number: '', prt_bank: '', prt_bank_number: '', prt_address: '' },
  needs: { prt_name: '请填写发票抬头', prt_phone: '请填写收票人联系电话', prt_email: '请填写正确的邮箱' },
  // The first message that applies is the answer, and false lets the title pass. An id of 0 skips
  // the lookup, because a title needs no member.
  wrong: ({ prt_member_id, prt_type, prt_identification_number }, { db }) =>
    (whole(prt_member_id) > 0 && !findMember(db, { id: prt_member_id }) && '会员不存在')
    || (Number(prt_type) === 2 && !prt_identification_number && '为确保开票成功请谨慎添加纳税人识别号'),
  show({ prt_member_id }, { db }) {
    const { called, card, phone } = (whole(prt_member_id) && findMember(db, { id: prt_member_id })) || {}
    // Without a member these are nothing: pages send back what they were shown of the one before.
    return { mem_memberName: called, mem_memberCardNum: card, mem_memberMobile: phone }
  },
})

/** Those of a member and, if wished, those that belong to nobody. */
serve(receipt.getTitleList, ({ member_id, nomember }, context) => {
  const member = whole(member_id)
  // Both placeholders are filled either way: member 7 gives (7, 0) with nomember set and (7, 7)
  // without. The cast makes an id stored as '7' match the number 7.
  return titles.all({}, {}, context, [`CAST(data ->> 'prt_member_id' AS INTEGER) IN (?, ?)`, member, Number(nomember) ? 0 : member])
})

whenErased((member, { sql }) => void sql.run`DELETE FROM records WHERE kind = 'invoiceTitle' AND CAST(data ->> 'prt_member_id' AS INTEGER) = ${member}`)
