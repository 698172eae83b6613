/*
 * Keeps the units of goods, where a big unit can be paired with a small one. The big record holds
 * the small one's id in small_unit_id, so saving writes the small one first and lists leave small
 * ones out. Removal goes through usedBy, which refuses while goods or one of their specifications
 * are kept in that unit.
 */
import * as goodsManage from '#store/goodsManage.ts'
import * as goodsUnit from '#store/goodsUnit.ts'
import type { Id } from '#store/operation.ts'
import { plainRecords } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import type { Database, Row } from '../../kit/database.ts'
import { ids, whole } from '../../kit/input.ts'
import type { Condition } from '../../kit/lists.ts'
import { unitWith } from './goods.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    /** Both units of a pair are records, as goods may be kept in either; the big one names the small one. */
    goodsUnit: goodsUnit.GoodsUnit & { small_unit_id?: Id }
  }
}

const units = plainRecords({
  kind: 'goodsUnit',
  order: 'gu_sort',
  blank: { gu_sort: '0', gu_is_many: '0', gu_goodsOrService: '1' },
  needs: { gu_name: '请填写名称' },
  numbers: ['gu_sort', 'gu_convert_proportion'],
  show: ({ id }, { db }) => unitWith(db, id)!,
  kept: ({ id, gu_name }, { db }) => usedBy(db, id, gu_name),
})

/** Small units are shown with their big ones. */
const noSmallUnits: Condition = [`id NOT IN (SELECT CAST(data ->> 'small_unit_id' AS INTEGER) FROM records WHERE kind = 'goodsUnit' AND data ->> 'small_unit_id' <> '')`]

serve(goodsUnit.getListData, (query, context) => units.page(query, { text: ['gu_name'], type: 'gu_goodsOrService' }, context, noSmallUnits))
serve(goodsManage.getUnit, (query, context) => units.all(query, { goodsType: 'gu_goodsOrService' }, context, noSmallUnits))
serve(goodsUnit.getItemData, units.read)

serve(goodsUnit.setData, ({ gu_small_name, small_unit_id: _, smallUnit: __, unitList: ___, ...sent }, context) => {
  const stored = whole(sent.id) ? units.find(sent.id, context) : undefined
  // Stored fields fill in what a request leaves out, so a lone sort number doesn't break up a
  // pair.
  const { gu_is_many, gu_goodsOrService: kind = '1' } = { ...stored, ...sent }
  const small = stored?.small_unit_id
  // A pair needs gu_is_many 1 and kind 1. In any other case the small unit is removed before the
  // link to it is emptied, so that a refusal leaves the big one still naming it.
  if (Number(gu_is_many) !== 1 || Number(kind) !== 1) {
    if (small) units.remove(small, context)
    return units.save({ ...sent, gu_is_many: '0', small_unit_id: '' }, context)
  }
  // A switch or a sort number comes without the names.
  if (small && gu_small_name === undefined) return units.save(sent, context)
  // With a known id the small record is rewritten in place, so goods that refer to it keep their
  // unit. Without one, a new record is made, whose id the big one then takes.
  const { id } = units.save({ id: small, gu_name: gu_small_name, gu_goodsOrService: kind }, context)
  return units.save({ ...sent, small_unit_id: id }, context)
})

serve(goodsUnit.delData, ({ params }, context) => {
  for (const id of ids(params)) {
    const { small_unit_id } = units.find(id, context)
    // The small unit goes first: if goods use it, the refusal comes before the big one is touched.
    if (small_unit_id) units.remove(small_unit_id, context)
    units.remove(id, context)
  }
})

function usedBy({ sql }: Database, unit: number, name: string) {
  const goods: Row | undefined = sql.get`SELECT name FROM goods WHERE unit = ${unit} OR id IN (SELECT goods FROM specifications WHERE unit = ${unit}) LIMIT 1`
  return goods !== undefined && `商品【${goods.name}】以${name}为单位，不能删除`
}
