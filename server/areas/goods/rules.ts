import * as components from '#store/components.ts'
import * as goodsManage from '#store/goodsManage.ts'
import * as goodsTag from '#store/goodsTag.ts'
import * as goodsType from '#store/goodsType.ts'
import type { GoodsUnit } from '#store/goodsUnit.ts'
import { list, text, whole } from '../../kit/input.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { findRecord, hasRecord, recordsOf } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { reply, serve } from '../../http/serve.ts'
import { ofType, pageOfGoods, withText } from './goods.ts'

// The pickers offer what is on sale.
serve(components.getListData, (query, context) => pageOfGoods(query, { text: withText, type: 'kind' }, context))
serve(components.getGoodsMobileData, (query, context) => pageOfGoods(query, { text: withText, type: 'kind', goodsTypeId: ofType }, context))

serve(goodsManage.getListData, (query, context) =>
  pageOfGoods(query, { text: withText, goodsTypeId: ofType, goodsOrService: 'kind', type: 'status' }, context, whole(query.type) || 1))

serve(goodsManage.getUnit, (query, { db }) => {
  const kind = text(query?.goodsType)
  return recordsOf(db, 'goodsUnit', 0, kind ? { gu_goodsOrService: kind } : {})
})

declare module '../../kit/records.ts' {
  interface Kinds {
    goodsType: goodsType.GoodsType
    goodsUnit: GoodsUnit
    goodsTag: goodsTag.GoodsTag
  }
}

servePlain({
  kind: 'goodsType',
  list: goodsType.getData, all: goodsType.getAllData, read: goodsType.getItem, save: goodsType.setData, remove: goodsType.delData,
  filters: { text: ['gt_name'], attribute: 'gt_goods_type', mode: 'gt_ifSetStore' },
  order: 'gt_sort',
  on: ['gt_ifSetStore', '1'],
  pictures: { gt_pictureUrl: 'pictureUrl' },
  blank: { gt_sort: '0', gt_ifSetStore: 1, gt_goods_type: '1' },
  needs: { gt_name: '请填写分类名称' },
  numbers: ['gt_sort'],
  show: ({ gt_pid }, { db }) => ({ goodsTypeOne: findRecord(db, 'goodsType', gt_pid) }),
  kept: ({ id }, { db }) =>
    hasRecord(db, 'goodsType', { gt_pid: id }) ? '该分类下还有子分类，不能删除'
    : Boolean(db.sql.get`SELECT 1 FROM goods WHERE type = ${id}`) && '该分类下还有商品，不能删除',
})

serve(goodsType.getTreeList, ({ goodsType: wanted, nowType }, { db }) => {
  const kinds = list(wanted).map(String)
  const types = recordsOf(db, 'goodsType')
    .filter(({ id, gt_goods_type }) => String(id) !== text(nowType) && (!kinds.length || kinds.includes(String(gt_goods_type))))
    .toSorted((a, b) => Number(a.gt_sort) - Number(b.gt_sort))
  const below = (parent: number): goodsType.GoodsTypeNode[] =>
    types.filter(({ gt_pid }) => (Number(gt_pid) || 0) === parent)
      .map((type) => ({ ...type, pid: parent, child: below(type.id) }))
  return below(0)
})

// The shared library of goods is the platform's own; none of it belongs to this server.
serve(components.getGoodsInfo, ({ barCode }) => text(barCode) ? reply(400, '商品库中没有该条码') : refuse('请输入条码'))

servePlain({
  kind: 'goodsTag',
  list: goodsTag.getGoodsTagList, read: goodsTag.getItemData, save: goodsTag.addData, remove: goodsTag.delData,
  filters: { text: ['gt_name', 'gt_hot_key'] },
  order: 'gt_sort',
  blank: { gt_sort: 0, gt_status: '1', gt_hot_key: '' },
  needs: { gt_name: '标签名称是必填的' },
  numbers: ['gt_sort'],
})
