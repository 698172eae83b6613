/*
 * Serves the categories of stored goods, the goods themselves and the log of their movements.
 * Categories and goods are declared to servePlain; saving goods, reading the log and moving pieces
 * have handlers of their own, which go through `goods` to find or save a record. Quantities move
 * through moveGoods, which writes the log that getDetailListData reads back.
 */
import * as hyjc from '#store/hyjc.ts'
import { since, until } from '../../http/filters.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import { list, records, text, whole } from '../../kit/input.ts'
import { pageOfRows } from '../../kit/lists.ts'
import { findRecord, hasRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { findMember, whenErased } from '../members/members.ts'
import { isFound } from '../members/memberSearch.ts'
import { moveGoods } from './storage.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    storageType: hyjc.StorageType
  }
}

servePlain({
  kind: 'storageType',
  list: hyjc.getTypeListData, all: hyjc.getTypeLists, read: hyjc.getTypeItemData, save: hyjc.setTypeData, remove: hyjc.delTypeAll,
  filters: { typeName: ['pht_name'], typeStatus: 'pht_status' },
  blank: { pht_status: '1', pht_cover_image: '' },
  needs: { pht_name: '分类名称是必须填的' },
  pictures: { pht_cover_image: 'coverImage' },
  // A goods record blocks this even when its quantity is down to 0, since the quantity isn't
  // looked at.
  kept: ({ id }, { db }) => hasRecord(db, 'storedGoods', { phr_type_id: id }) && '该分类下还有寄存记录，不能删除',
})

/**
 * No save call is declared here: setRecordData below prepares the fields first and then calls
 * goods.save itself.
 */
const goods = servePlain({
  kind: 'storedGoods', ownByStore: true,
  list: hyjc.getRecordListData, read: hyjc.getRecordItemData, remove: hyjc.delRecordAll,
  filters: {
    memberInfo: (wanted, column) => isFound(column('phr_member_id'), wanted),
    goodsName: ['phr_name'], recordRemarks: ['phr_remarks'], goodsType: 'phr_type_id', startTime: since('created_at'), endTime: until('created_at'),
  },
  blank: { phr_remarks: '', phr_loop_image: [] },
  lists: ['phr_loop_image'],
  pictures: { phr_loop_image: 'loopImage' },
  needs: { phr_name: '请填写名称', phr_type_id: '请选择分类' },
  // The member is checked before the category, and the first text found is the answer; false means
  // that both exist.
  wrong: ({ phr_member_id, phr_type_id }, { db }) =>
    (!findMember(db, { id: phr_member_id }) && '会员不存在') || (!findRecord(db, 'storageType', phr_type_id) && '分类不存在或已被删除'),
  kept: ({ phr_name, phr_quantity }) => Number(phr_quantity) > 0 && `【${phr_name}】还存有${phr_quantity}件，取出后才能删除`,
  // The member's fields go out twice, at the top level and under `member`, with fallbacks for one
  // who is deleted. The pictures become one string: two entries a and b are sent as "a,b".
  show({ phr_member_id, phr_type_id, phr_loop_image }, { db }) {
    const { called, card, phone } = findMember(db, { id: phr_member_id }) ?? {}
    const member = { mem_memberName: String(called ?? '会员已删除'), mem_memberCardNum: String(card ?? ''), mem_memberMobile: String(phone ?? '') }
    return { ...member, member, type: findRecord(db, 'storageType', phr_type_id), phr_loop_image: String(phr_loop_image) }
  },
})

/** Whole pieces, at least one. */
const pieces = (value: unknown, refusal: string) => /^[1-9]\d{0,8}$/.test(text(value, 20)) ? Number(value) : refuse(refusal)

// What is held changes by storing and taking out alone: a page that was open meanwhile knows an older quantity.
serve(hyjc.setRecordData, ({ id, phr_member_id, phr_name, phr_type_id, phr_quantity, phr_remarks, phr_loop_image }, context) => {
  // A field that wasn't sent stays undefined, which is different from a category sent as 0: that
  // one is refused.
  const member = phr_member_id === undefined ? undefined : whole(phr_member_id)
  const type = phr_type_id === undefined ? undefined : whole(phr_type_id) || refuse('请选择分类')
  // Undoes the joining done by `show`. Without the filter, a record without pictures would come
  // back as a list with one empty name.
  const images = typeof phr_loop_image === 'string' ? phr_loop_image.split(',').filter(Boolean) : phr_loop_image
  if (list(images).length > 5) refuse('最多上传5张图片')
  const fields = { phr_member_id: member, phr_name, phr_type_id: type, phr_remarks, phr_loop_image: images }
  // With an id, a quantity sent along is left out of what is saved; without one, it is required as
  // the starting quantity.
  return goods.save(whole(id) ? { id, ...fields } : { ...fields, phr_quantity: pieces(phr_quantity, '存入数量为正整数') }, context)
})

serve(hyjc.getDetailListData, (query, context) => {
  const { id } = goods.find(query.recordId, context)
  const { rows, page } = pageOfRows(context.db, { from: 'storage_changes', order: 'id DESC' }, [['record = ?', id]], query)
  // The sign of the amount is split off for the page: -3 from 5 becomes status 2, quantity 3, with
  // 5 before and 2 after.
  return {
    list: rows.map(({ id, before, amount, after, note, at }) => ({
      id, phd_status: amount > 0 ? 1 : 2, phd_quantity: before, phd_operatel_quantity: Math.abs(amount), phd_last_quantity: after, phd_remarks: note, created_at: at,
    })),
    page,
  }
})

serve(hyjc.setDetailData, ({ datailData, detailRemarks }, context) => {
  const { db, now } = context
  const moved = records<hyjc.MovedGoods>(datailData)
  if (!moved.length) refuse('请先选择要操作的记录')
  for (const { id, inQuantity, outQuantity } of moved) {
    // The pieces are positive in both directions, and the sign follows from whether inQuantity is
    // undefined: an outQuantity of "3" becomes -3. The record is looked up inside the loop, so
    // that one listed twice is counted from what its first move left.
    const amount = pieces(inQuantity ?? outQuantity, '操作数量为正整数')
    moveGoods(db, goods.find(id, context), inQuantity === undefined ? -amount : amount, { note: text(detailRemarks, 500, '备注'), now })
  }
})

// What she hasn't fetched is still there.
whenErased((member, { sql }) =>
  void sql.run`DELETE FROM records WHERE kind = 'storedGoods' AND data ->> 'phr_member_id' = ${member} AND data ->> 'phr_quantity' = 0`)
