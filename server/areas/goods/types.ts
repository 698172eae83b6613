/*
 * Keeps the tree of goods types, in which a type has the kind of its parent, and so a whole branch
 * has the kind of its top. Saving works out the parent and the kind first, lets move check and
 * carry the change down the branch, and writes the type itself last. Goods already in a branch
 * block a change to another kind.
 */
import * as goodsType from '#store/goodsType.ts'
import type { Id } from '#store/operation.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve, type Context } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { list, text, whole } from '../../kit/input.ts'
import { findRecord, recordsOf } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { typesFrom } from './goods.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    goodsType: goodsType.GoodsType
  }
}

const types = servePlain({
  kind: 'goodsType',
  list: goodsType.getData, all: goodsType.getAllData, read: goodsType.getItem, remove: goodsType.delData,
  filters: { text: ['gt_name'], attribute: 'gt_goods_type', mode: 'gt_ifSetStore' },
  order: 'gt_sort',
  on: ['gt_ifSetStore', '1'],
  pictures: { gt_pictureUrl: 'pictureUrl' },
  blank: { gt_sort: '0', gt_ifSetStore: 1, gt_goods_type: '1' },
  needs: { gt_name: '请设置分类名称' },
  numbers: ['gt_sort'],
  show: ({ gt_pid }, { db }) => ({ goodsTypeOne: findRecord(db, 'goodsType', gt_pid) }),
  // A text is the reason why the type has to stay, and false lets it go. Types below are looked
  // for before goods, and one example of either is enough for the message.
  kept({ id, gt_name }, { db }) {
    const [type] = recordsOf(db, 'goodsType', 0, { gt_pid: id })
    if (type) return `${gt_name}下还有子分类【${type.gt_name}】，不能删除`
    const goods: Row | undefined = db.sql.get`SELECT name FROM goods WHERE type = ${id} LIMIT 1`
    return goods !== undefined && `${gt_name}下还有商品【${goods.name}】，不能删除`
  },
})

serve(goodsType.setData, ({ goodsTypeOne: _, selectStoreData: __, ...sent }, context) => {
  const stored = whole(sent.id) ? types.find(sent.id, context) : undefined
  // What is sent goes over what is stored, so a request with only a sort number keeps its parent
  // and kind.
  const { gt_pid, gt_goods_type = '1' } = { ...stored, ...sent }
  const above = whole(gt_pid) ? findRecord(context.db, 'goodsType', gt_pid) ?? refuse('上级分类不存在或已被删除') : undefined
  // A parent's kind wins over the one sent: 3 under a parent of kind 2 is saved as 2.
  const kind = above?.gt_goods_type ?? gt_goods_type
  if (![1, 2, 3].includes(Number(kind))) refuse('请选择分类属性')
  if (stored) move(stored, above?.id, kind, context)
  return types.save({ ...sent, gt_goods_type: kind }, context)
})

/** The types below go along, and are of the same kind. */
function move(type: goodsType.GoodsType, above: number | undefined, kind: Id, { db }: Context) {
  const below = db.prepare(typesFrom).all(Number(type.id)).map(({ id }) => id)
  // This comes before the comparison of kinds, because a type moved below itself would usually
  // keep its kind and slip past. Such a loop would cut the branch off from the top, where
  // getTreeList starts.
  if (above && below.includes(above)) refuse('上级分类不能是该分类本身或它的子分类')
  if (Number(kind) === Number(type.gt_goods_type)) return
  const goods: Row | undefined = db.sql.get`SELECT name FROM goods WHERE type IN (SELECT value FROM json_each(${JSON.stringify(below)})) AND kind <> ${Number(kind)} LIMIT 1`
  if (goods) refuse(`${type.gt_name}下还有商品【${goods.name}】，不能更改属性`)
  db.sql.run`UPDATE records SET data = json_set(data, '$.gt_goods_type', ${String(kind)}) WHERE id IN (SELECT value FROM json_each(${JSON.stringify(below)}))`
}

serve(goodsType.getTreeList, ({ goodsType: wanted, nowType }, { db }) => {
  const kinds = list(wanted).map(String)
  const all = recordsOf(db, 'goodsType', 0, {}, 'gt_sort')
    .filter(({ id, gt_goods_type }) => String(id) !== text(nowType) && (!kinds.length || kinds.includes(String(gt_goods_type))))
  // Starts from 0, and an empty gt_pid counts as 0. A type whose parent was filtered out is never
  // reached, so nowType disappears with its whole branch.
  const below = (parent: number): goodsType.GoodsTypeNode[] =>
    all.filter(({ gt_pid }) => (Number(gt_pid) || 0) === parent)
      .map((type) => ({ ...type, pid: parent, child: below(type.id) }))
  return below(0)
})
