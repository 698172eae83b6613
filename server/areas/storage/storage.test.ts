/*
 * Runs the storage calls against one test shop shared by both tests. They check that quantities
 * stay right when pages hold old data, and that categories and goods can't be deleted while pieces
 * are left. The order counts: the second test deletes member 2, for whom the first one stores its
 * bottles.
 */
import { expect, test } from 'vitest'
import * as hyjc from '#store/hyjc.ts'
import * as memberList from '#store/memberList.ts'
import { openTestShop } from '../../testShop.ts'

const { call } = await openTestShop()

const [type] = (await call(hyjc.getTypeLists, undefined)).data
/** Two devices that have read the same record. */
async function bottles(quantity = '5') {
  await call(hyjc.setRecordData, { phr_member_id: 2, phr_name: '桂花酒', phr_type_id: type!.id, phr_quantity: quantity, phr_loop_image: [] })
  // Takes the head of the list for the record just stored, so the list must begin with the newest:
  // the first test leaves a record of the same name behind.
  const { id } = (await call(hyjc.getRecordListData, { goodsName: '桂花酒' })).data.list[0]!
  return { id, read: async () => (await call(hyjc.getRecordItemData, { id })).data }
}

test('hands out no more than is there, whatever the pages that ask have read', async () => {
  const { id, read } = await bottles()
  const seen = await read()
  // Sends the first reading along with every move, so the request still says 5 pieces after some
  // have gone.
  const move = (way: 'inQuantity' | 'outQuantity', quantity: string) => call(hyjc.setDetailData, { datailData: [{ ...seen, [way]: quantity }], detailRemarks: '' })
  // From 5, taking 3 leaves 2, another 3 is refused, 2 leaves 0, and storing 4 makes 4.
  expect((await move('outQuantity', '3')).code).toBe(200)
  expect((await move('outQuantity', '3')).message).toBe('【桂花酒】数量不足，现在剩余2')
  expect((await move('outQuantity', '2')).code).toBe(200)
  expect((await move('inQuantity', '4')).code).toBe(200)
  for (const wrong of ['0', '01', '-3', '1.5', '']) expect((await move('outQuantity', wrong)).message).toBe('操作数量为正整数')

  // `seen` still holds quantity 5, yet only the remark may change.
  await call(hyjc.setRecordData, { ...seen, phr_remarks: '二楼酒柜' })
  expect(await read()).toMatchObject({ phr_quantity: 4, phr_remarks: '二楼酒柜', mem_memberCardNum: '10002' })
  const { list } = (await call(hyjc.getDetailListData, { recordId: id })).data
  expect(list.map((each) => [each.phd_status, each.phd_quantity, each.phd_operatel_quantity, each.phd_last_quantity])).toEqual([[1, 0, 4, 4], [2, 2, 2, 0], [2, 5, 3, 2]])
})

test('keeps the type of goods that are there, and the goods when their member is deleted', async () => {
  const { id, read } = await bottles('1')
  expect((await call(hyjc.delTypeAll, { id: type!.id })).message).toBe('该分类下还有寄存记录，不能删除')
  await call(memberList.setData, { id: 2, mem_memberStatus: 2 })
  expect((await call(memberList.delData, [2])).code).toBe(200)
  // Erasing a member removes her records with quantity 0; this one holds a piece and stays.
  expect(await read()).toMatchObject({ mem_memberName: '会员已删除', phr_quantity: 1 })
  expect((await call(hyjc.delRecordAll, { id })).message).toContain('取出后才能删除')
  expect((await call(hyjc.setDetailData, { datailData: [{ id, outQuantity: 1 }] })).code).toBe(200)
  expect((await call(hyjc.delRecordAll, { id })).code).toBe(200)
})
