/*
 * Serves the parties of trade, suppliers and customers, and the classes they are sorted into. All
 * four are declared to servePlain, with checks before saving in `wrong` and reasons against
 * deletion in `kept`. Classes stay while a party refers to them, and parties stay while a document
 * does. Reading and saving a customer are handled separately at the end, since the page also gets
 * a member that is looked up and not stored.
 */
import * as erpCustomer from '#store/erpCustomer.ts'
import * as erpRepayment from '#store/erpRepayment.ts'
import * as erpSupplier from '#store/erpSupplier.ts'
import * as erpSupplierType from '#store/erpSupplierType.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve, type Context } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { amount, whole } from '../../kit/input.ts'
import { findRecord, hasRecord, recordsOf } from '../../kit/records.ts'
import { hundredths } from '../../ledger/amounts.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    supplierType: erpSupplierType.SupplierType
    customerGroup: erpCustomer.CustomerGroup
  }
}

/** What was owed before the books is added to what they say. */
const checkAmounts = (...amounts: unknown[]) => amounts.forEach((each) => hundredths(amount(each)))

function withDocuments(party: number, name: string, { db }: Context) {
  // One document is enough, whatever its kind or state, and its code lets the user find it.
  // Without one the result is false, which allows the deletion.
  const document: Row | undefined = db.sql.get`SELECT code FROM documents WHERE party = ${party} LIMIT 1`
  return document !== undefined && `${name}有单据【${document.code}】，不能删除`
}

servePlain({
  kind: 'supplierType',
  list: erpSupplierType.getData, all: erpSupplierType.getListTypeData, save: erpSupplierType.setData, remove: erpSupplierType.delAll,
  filters: { text: ['gst_name'] },
  needs: { gst_name: '请设置分类名称' },
  // The id of the class is looked for in the suppliers' gs_supplierTypeId; the class's own name
  // goes into the refusal.
  kept: ({ id, gst_name }, { db }) => hasRecord(db, 'supplier', { gs_supplierTypeId: id }) && `${gst_name}下还有供货商，不能删除`,
})

servePlain({
  kind: 'supplier', ownByStore: true,
  all: erpSupplier.getSupplierList, list: erpSupplier.getListData, read: erpSupplier.getItemData, save: erpSupplier.setData, remove: erpSupplier.delAll,
  filters: { text: ['gs_supplierName'] },
  blank: { gs_supplierPayable: '0', gs_supplierPrepayments: '0', gs_supplierAppreciationTax: '0', contacts: [] },
  needs: { gs_supplierName: '名称是必填项', gs_supplierNumber: '编号是必填项', gs_supplierTypeId: '请选择供货商分类' },
  // Amounts come first, then the class, then the number. A text returned from here is the refusal,
  // and undefined means that nothing is wrong.
  wrong({ id, gs_supplierNumber, gs_supplierTypeId, gs_supplierPayable, gs_supplierPrepayments, gs_supplierAppreciationTax }, { db, store }) {
    // checkAmounts returns nothing: an amount too large for the books, such as 9999999999, is
    // refused from inside the call.
    checkAmounts(gs_supplierPayable, gs_supplierPrepayments)
    whole(gs_supplierAppreciationTax)
    if (!findRecord(db, 'supplierType', gs_supplierTypeId)) return '供货商分类不存在或已被删除'
    // Saved once more when no answer came, one would be there twice, and so would what was owed before.
    const other = recordsOf(db, 'supplier', store, { gs_supplierNumber }).find((each) => each.id !== id)
    // Skipping the record's own id lets it be saved again under its number. A new supplier has no
    // id yet, so whoever holds the number in this store counts as another.
    return other && `编号已被供货商“${other.gs_supplierName}”使用`
  },
  kept: ({ id, gs_supplierName }, context) => withDocuments(id, gs_supplierName, context),
})

servePlain({
  kind: 'customerGroup',
  list: erpCustomer.getGroupList, all: erpCustomer.getListGroupData, save: erpCustomer.setGroupData, remove: erpCustomer.delGroupData,
  filters: { text: ['ecg_name'] },
  needs: { ecg_name: '分组名称是必须填的' },
  kept: ({ id, ecg_name }, { db }) => hasRecord(db, 'customer', { group_id: id }) && `${ecg_name}下还有客户，不能删除`,
})

/**
 * Kept in a constant because the two handlers below read and save through it; that is why neither
 * call is declared here.
 */
const customers = servePlain({
  kind: 'customer', ownByStore: true,
  all: erpRepayment.getClientList, list: erpCustomer.getClientList, remove: erpCustomer.delClientData,
  filters: { text: ['ecp_name'] },
  blank: { member_id: 0, ecp_preparatory_fee: '0', ecp_should_fee: '0' },
  needs: { ecp_name: '名称是必填项', ecp_number: '客户编号是必填项', group_id: '请选择客户分组' },
  // Follows the same order as for suppliers. Whether the member exists isn't tested, so a customer
  // can still be saved after their member is gone.
  wrong({ id, ecp_number, group_id, member_id, ecp_preparatory_fee, ecp_should_fee }, { db, store }) {
    checkAmounts(ecp_preparatory_fee, ecp_should_fee)
    whole(member_id)
    if (!findRecord(db, 'customerGroup', group_id)) return '客户分组不存在或已被删除'
    // The comparison covers the customers of this store, so another store may use the same number.
    const other = recordsOf(db, 'customer', store, { ecp_number }).find((each) => each.id !== id)
    return other && `编号已被客户“${other.ecp_name}”使用`
  },
  kept: ({ id, ecp_name }, context) => withDocuments(id, ecp_name, context),
})

/** A customer who is bound to nobody has a member without a name; one whose member is gone has none. */
serve(erpCustomer.getItemData, (id, context) => {
  const customer = customers.read(id, context)
  // With member_id 0 no query is made and the name is empty. Otherwise a member with status 0 is
  // treated like one who doesn't exist: the query finds no row and `member` is undefined.
  const member = Number(customer.member_id)
    ? context.db.sql.get`SELECT called mem_memberName FROM members WHERE id = ${Number(customer.member_id)} AND status <> 0`
    : { mem_memberName: '' }
  // The cast is needed because a row from the database doesn't carry the type of the customer's
  // member.
  return { ...customer, member: member as erpCustomer.Customer['member'] }
})

serve(erpCustomer.setClientData, ({ member: _, ...sent }, context) => customers.save(sent, context))
