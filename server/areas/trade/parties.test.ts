/*
 * Tests suppliers and customers through their calls: what keeps them from being deleted, how
 * duplicate numbers are caught, and how a customer's member is resolved. The tests share one shop
 * with its demo records, and add their own supplier and customer under names starting with 南山, by
 * which they find them again.
 */
import { expect, test } from 'vitest'
import * as erpCustomer from '#store/erpCustomer.ts'
import * as erpSupplier from '#store/erpSupplier.ts'
import * as erpSupplierType from '#store/erpSupplierType.ts'
import { recordsOf } from '../../kit/records.ts'
import { openTestShop } from '../../testShop.ts'

const { server: { db }, call } = await openTestShop({ members: 1 })
const type = recordsOf(db, 'supplierType')[0]!
const group = recordsOf(db, 'customerGroup')[0]!

/**
 * Supplier and customer can share the number NS1, since a number is compared within its own kind.
 */
const supplier = { gs_supplierName: '南山烘焙', gs_supplierNumber: 'NS1', gs_supplierTypeId: type.id }
const customer = { ecp_name: '南山咖啡', ecp_number: 'NS1', group_id: group.id }

test('whoever has documents stays, and so does a class with somebody in it', async () => {
  // The demo's first supplier and customer have documents, so the refusal names one of them by its
  // code.
  const known = recordsOf(db, 'supplier', 1)[0]!
  const regular = recordsOf(db, 'customer', 1)[0]!
  expect((await call(erpSupplier.delAll, known)).message).toMatch(new RegExp(`^${known.gs_supplierName}有单据【\\w+】，不能删除$`))
  expect((await call(erpCustomer.delClientData, regular.id)).message).toMatch(new RegExp(`^${regular.ecp_name}有单据【\\w+】，不能删除$`))
  expect((await call(erpSupplierType.delAll, type)).message).toContain('不能删除')
  expect((await call(erpCustomer.delGroupData, group.id)).message).toContain('不能删除')

  await call(erpSupplier.setData, { ...supplier, contacts: [{ id: 0, name: '小周', phone: '', telephone: '', primary: '1' }] })
  const { data: { list: [added] } } = await call(erpSupplier.getListData, { text: '南山' })
  // The contact was sent with id 0 and comes back with id 1.
  expect(added).toMatchObject({ ...supplier, gs_supplierPayable: '0', contacts: [{ id: 1, name: '小周' }] })
  // Without an id this counts as another supplier with a number in use. The next call sends the
  // stored record with its id, which isn't compared with itself.
  expect((await call(erpSupplier.setData, supplier)).message).toBe('编号已被供货商“南山烘焙”使用')
  expect((await call(erpSupplier.setData, added!)).code).toBe(200)
  // Nothing was ever bought from this supplier, so no document stands in the way.
  expect((await call(erpSupplier.delAll, added!)).code).toBe(200)
  expect((await call(erpSupplier.getListData, { text: '南山' })).data.list).toEqual([])
})

test('a customer is bound to a member, to nobody, or to one who is gone', async () => {
  await call(erpCustomer.setClientData, customer)
  expect((await call(erpCustomer.setClientData, customer)).message).toBe('编号已被客户“南山咖啡”使用')
  const { data: { list: [{ id } = { id: 0 }] } } = await call(erpCustomer.getClientList, { text: '南山' })
  // Saves what was just read with another member_id, then reads again. The `member` sent back with
  // it is dropped on saving.
  const bound = async (member_id: number) => {
    const { data } = await call(erpCustomer.getItemData, id)
    await call(erpCustomer.setClientData, { ...data, member_id })
    return (await call(erpCustomer.getItemData, id)).data.member
  }
  const member = db.sql.get`SELECT id, name FROM members WHERE card = '10001'`!
  // 0 means bound to nobody and gives an empty name; 9999 belongs to no member and gives
  // undefined.
  expect([await bound(0), await bound(Number(member.id)), await bound(9999)]).toEqual([{ mem_memberName: '' }, { mem_memberName: member.name }, undefined])
})

test.each([
  ['a type that is gone', { gs_supplierTypeId: group.id }, '供货商分类不存在或已被删除'],
  ['no number', { gs_supplierNumber: ' ' }, '编号是必填项'],
  ['an amount that no sum could hold', { gs_supplierPayable: '9999999999' }, '金额或数量过大'],
])('a supplier with %s is refused', async (_, wrong, message) => expect((await call(erpSupplier.setData, { ...supplier, ...wrong })).message).toBe(message))
