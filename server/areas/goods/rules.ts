import * as components from '#store/components.ts'
import * as goodsManage from '#store/goodsManage.ts'
import * as goodsTag from '#store/goodsTag.ts'
import * as goodsType from '#store/goodsType.ts'
import type { GoodsPackage } from '#store/goodsPackage.ts'
import type { GoodsUnit } from '#store/goodsUnit.ts'
import type { Operation, Paged } from '#store/operation.ts'
import { list, text } from '../../kit/input.ts'
import { paged } from '../../kit/lists.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { findRecord, hasRecord, recordsOf, type Fields } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { reply, serve } from '../../http/serve.ts'
import { findGoods, showGoods, type LevelPrice } from './goods.ts'

const lists: [Operation<any, Paged<goodsManage.Goods>>, (query: Fields) => Fields][] = [
  [components.getListData, ({ type }) => ({ kinds: type })],
  [components.getGoodsMobileData, ({ type }) => ({ kinds: type })],
  [goodsManage.getListData, ({ type, goodsOrService }) => ({ kinds: goodsOrService, status: type })],
]

for (const [operation, filter] of lists) {
  serve(operation, (query: Fields, { db, store }) =>
    paged(findGoods(db, store, { ...query, ...filter(query) }), query, (goods) => showGoods(db, store, goods)))
}

serve(goodsManage.getUnit, (query, { db }) => {
  const kind = text(query?.goodsType)
  return recordsOf(db, 'goodsUnit').filter((unit) => !kind || String(unit.gu_goodsOrService) === kind)
})

declare module '../../kit/records.ts' {
  interface Kinds {
    goods: GoodsPackage & { levelPrices?: LevelPrice[] }
    specification: goodsManage.Specification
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
    : hasRecord(db, 'goods', { goodsTypeId: id }) && '该分类下还有商品，不能删除',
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
