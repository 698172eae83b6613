/*
 * Serves goods tags and the bindings between tags and goods. The tags are plain records, while a
 * binding is a row of tagged_goods with an id of its own. The list hands that id out as tabBindId,
 * and delBindData takes these binding ids, not ids of goods.
 */
import * as goodsTag from '#store/goodsTag.ts'
import { conditionsOf } from '../../http/filters.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import { ids, records } from '../../kit/input.ts'
import { pageOfRows } from '../../kit/lists.ts'
import { shownGoods, withText } from './goods.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    goodsTag: goodsTag.GoodsTag
  }
}

const tags = servePlain({
  kind: 'goodsTag',
  list: goodsTag.getGoodsTagList, read: goodsTag.getItemData, save: goodsTag.addData, remove: goodsTag.delData,
  filters: { text: ['gt_name', 'gt_hot_key'] },
  order: 'gt_sort',
  blank: { gt_sort: 0, gt_status: '1', gt_hot_key: '' },
  needs: { gt_name: '请输入名称' },
  numbers: ['gt_sort'],
})

/** Those bound last come first. */
serve(goodsTag.getBindListData, (query, context) => {
  const { rows, page } = pageOfRows(context.db, {
    from: '(SELECT goods.*, tag, tagged_goods.id binding FROM tagged_goods JOIN goods ON goods.id = goods)', order: 'binding DESC',
  }, conditionsOf(query, { goodsTagId: 'tag', searchValue: withText }, context), query)
  return { list: rows.map((row) => ({ ...shownGoods(row, context), tabBindId: row.binding })), page }
})

serve(goodsTag.setBindData, ({ gtb_tag_id, bindGoodsData }, context) => {
  const { id } = tags.find(gtb_tag_id, context)
  // Selecting from goods means that an id no goods have inserts nothing, and OR IGNORE passes over
  // a row that a unique index rejects. The changes are thus 1 or 0, and the answer counts new
  // bindings: three ids of which one is unknown give 2.
  const bind = (goods: number) => Number(context.db.sql.run`INSERT OR IGNORE INTO tagged_goods (tag, goods) SELECT ${id}, id FROM goods WHERE id = ${goods}`.changes)
  return records(bindGoodsData).reduce((bound, { id }) => bound + bind(ids(id)[0]!), 0)
})

serve(goodsTag.delBindData, (bindings, { db }) =>
  Number(db.sql.run`DELETE FROM tagged_goods WHERE id IN (SELECT value FROM json_each(${JSON.stringify(ids(bindings))}))`.changes))
