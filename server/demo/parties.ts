/*
 * Gives each store its own depots, suppliers and business customers, and returns the ids by store,
 * together with the terms on which a supplier delivers. Supplier types and customer groups go by
 * name. The same suppliers and customers are written once for each store, so their ids differ from
 * store to store.
 */
import type { Writer } from '../kit/writer.ts'

/** The rate is what of the price they charge, in percent. Who isn't paid on delivery is paid in part. */
const suppliers = [
  { name: '西山茶业合作社', type: '茶叶', delivers: ['鲜茶饮', '茶叶'], rate: 100, onDelivery: false, payable: '1200', contact: '方建平', street: '西湖区-满觉陇路66号', note: '每周一早上送货，月底对账' },
  { name: '老灶台糕点坊', type: '糕点', delivers: ['糕点'], rate: 100, onDelivery: true, payable: '0', contact: '罗秀兰', street: '拱墅区-小河直街19号', note: '当天现做，货到付款' },
  { name: '丰禾干货商行', type: '干货', delivers: ['零食'], rate: 95, onDelivery: false, payable: '0', contact: '梁宇航', street: '余杭区-良渚港路8号', note: '老客户九五折' },
]

/**
 * What is owed is kept as text and becomes the customer's opening debt to the store.
 */
const customers = [
  { name: '云上会议中心', group: '企业客户', owed: '680', street: '西湖区-文三路398号', note: '茶歇订单，按月结算' },
  { name: '半山民宿', group: '民宿酒店', owed: '0', street: '西湖区-龙井路27号', note: '客房茶包' },
  { name: '学府书店', group: '企业客户', owed: '0', street: '余杭区-学府街118号', note: '' },
]

/** With whom each store does business on account, and where it keeps its stock: in front, where customers are served, and behind. */
export function addParties({ ownTo, named }: Writer, stores: number[]) {
  const typeOf = named('supplierType', (gst_name) => ({ gst_name }))
  const groupOf = named('customerGroup', (ecg_name) => ({ ecg_name }))

  return Object.fromEntries(stores.map((store) => {
    ownTo(store, 'warningRule', { wr_title: '周末备货', wr_type: '1', wr_count: '20', wr_time: 0 })
    // The code joins store and number: the front of store 1 is CK11, its back CK12.
    const depot = (number: number, ed_name: string, ed_place: string, ed_note: string) =>
      ownTo(store, 'depot', { ed_code: `CK${store}${number}`, ed_name, ed_place, ed_note, ed_bind_user: '1', ed_status: 1 })
    // Whatever of a supplier isn't taken out by name here stays in terms and is returned:
    // delivers, rate and onDelivery. The phone number has one digit each for store and index, so
    // 19900021000 is the first contact of store 1.
    return [store, {
      front: depot(1, '店面', '一楼柜台和货架', '零售从这里出库'),
      back: depot(2, '后仓', '一楼后院', '整箱存放，每周补到店面'),
      suppliers: suppliers.map(({ name, type, payable, contact, street, note, ...terms }, index) => ({
        ...terms,
        id: ownTo(store, 'supplier', {
          gs_supplierName: name, gs_supplierNumber: `GYS${store}${index + 1}`, gs_supplierTypeId: typeOf(type), gs_supplierPayable: payable, gs_supplierPrepayments: '0',
          gs_supplierAppreciationTax: '13', gs_supplierAddress: `浙江省-杭州市-${street}`, gs_supplierNote: note,
          contacts: [{ id: 1, name: contact, phone: `1990002${store}00${index}`, telephone: '', primary: '1' }],
        }),
      })),
      customers: customers.map(({ name, group, owed, street, note }, index) => ownTo(store, 'customer', {
        ecp_name: name, group_id: groupOf(group), ecp_number: `KH${store}${index + 1}`, member_id: 0, ecp_preparatory_fee: '0', ecp_should_fee: owed,
        ecp_address: `浙江省-杭州市-${street}`, ecp_remarks: note,
      })),
    }]
  }))
}
