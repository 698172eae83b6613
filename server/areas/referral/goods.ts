/*
 * Keeps which goods take part in distribution and what each tier earns on them, level by level. A
 * record holds the id of the goods and its commission rows; name, code and status are looked up
 * when it is shown. Rows sent by the page are first rebuilt by commissionWith. On reading,
 * commissionsFor lays the kept rows over the levels as they are now, so the two may differ in
 * number.
 */
import * as fxzx from '#store/fxzx.ts'
import { plainRecords } from '../../http/plainRecords.ts'
import { serve, type Context } from '../../http/serve.ts'
import type { Database } from '../../kit/database.ts'
import { amount, records, text, whole } from '../../kit/input.ts'
import { recordsOf } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { goodsWith, isComplete, pageOfGoods, withText } from '../goods/goods.ts'
import { levelsOf } from './levels.ts'

/** What a tier earns on the goods by the level of who stands there. */
type Commission = Omit<fxzx.GoodsCommission, 'levelName'>

declare module '../../kit/records.ts' {
  interface Kinds {
    /**
     * Without levelName, because a level can be renamed: commissionsFor takes the name from the
     * level at each reading.
     */
    fxzxGoods: Omit<fxzx.DistributionGoods, 'goods'> & { commissions: Commission[] }
  }
}

const goods = plainRecords({
  kind: 'fxzxGoods',
  blank: { fgs_is_fxzx: -1, fgs_amount_type: 1, commissions: [] },
  show({ fgs_goods_id, fgs_amount_type, commissions }, { db }) {
    const { id = 0, name = '商品已删除', code = '', status = 0, initials = '' } = goodsWith(db, fgs_goods_id) ?? {}
    // Only under amount type 2 do the rows count, so under type 1 nothing is listed. A level added
    // after the last save has no row; find gives undefined, isPaid passes that on, and the level
    // is named as unpaid.
    const unpaidLevels = Number(fgs_amount_type) === 2 ? recordsOf(db, 'fxzxLevel').filter((level) => !isPaid(commissions.find((each) => each.fgm_level_id === level.id))) : []
    return { goods: { id, goo_name: name }, goo_name: name, goo_code: code, goo_status: status, goo_pinYin: initials, unpaidLevels: unpaidLevels.map(({ pfl_name }) => pfl_name) }
  },
  wrong({ fgs_is_fxzx, fgs_amount_type, commissions }) {
    if (!(['-1', '1'].includes(text(fgs_is_fxzx)) && ['1', '2'].includes(text(fgs_amount_type)))) return '提交的内容不正确'
    // A mistake in what doesn't count could not be seen on the page.
    if (Number(fgs_is_fxzx) === 1 && Number(fgs_amount_type) === 2) commissions.forEach(check)
    return false
  },
})

/**
 * Takes the first match, as checkFree lets no second record be added for the same goods.
 */
const ofGoods = (db: Database, id: unknown) => recordsOf(db, 'fxzxGoods', 0, { fgs_goods_id: whole(id) })[0]

/** The goods as it takes part in distribution, if it does. */
export function takingPart(db: Database, id: number) {
  const found = ofGoods(db, id)
  return Number(found?.fgs_is_fxzx) === 1 ? found : undefined
}

const tiers = ['one', 'two', 'three'] as const

/** A row for each level; one that was made since earns nothing yet. */
const commissionsFor = (context: Context, known: Commission[] = []) => levelsOf.fxzx.all({}, {}, context).map(({ id, pfl_name }): fxzx.GoodsCommission => ({
  ...commissionWith(known.find((each) => each.fgm_level_id === id) ?? {}, id), levelName: pfl_name,
}))

/**
 * Builds a row from known fields alone, so whatever else the page sends is dropped. A type other
 * than 2 becomes 1: with just fgm_one_fxzx_type '2' sent, tier one gets 2 and the other two get 1.
 */
const commissionWith = (sent: Partial<Commission>, level: number) => Object.fromEntries([['fgm_level_id', level], ...tiers.flatMap((tier) => [
  [`fgm_${tier}_fxzx_type`, text(sent[`fgm_${tier}_fxzx_type`]) === '2' ? 2 : 1],
  [`fgm_${tier}_proportion`, text(sent[`fgm_${tier}_proportion`])],
  [`fgm_${tier}_amount`, text(sent[`fgm_${tier}_amount`])],
])]) as Commission

/**
 * One filled tier is enough, and the field looked at is the one its type points to. An amount left
 * over under type 1 doesn't count, while a '0' does, since it isn't empty.
 */
const isPaid = (commission?: Commission) => commission && tiers.some((tier) =>
  text(Number(commission[`fgm_${tier}_fxzx_type`]) === 2 ? commission[`fgm_${tier}_amount`] : commission[`fgm_${tier}_proportion`]) !== '')

/**
 * Looks at the field in use for each tier, as isPaid does. The limit is for proportions: 99.9
 * passes, 100 is refused; an amount has no upper limit here.
 */
function check(commission: Commission) {
  for (const tier of tiers) {
    if (Number(commission[`fgm_${tier}_fxzx_type`]) === 2) amount(commission[`fgm_${tier}_amount`])
    else if (amount(commission[`fgm_${tier}_proportion`]) > 99.9) refuse('佣金比例支持0到99.9')
  }
}

serve(fxzx.getGoodsListsData, (query, context) => pageOfGoods(query, { goodsName: withText }, context, 1, isComplete))

serve(fxzx.getFxzxGoodsList, (query, context) => goods.page(query, {
  // The record knows its goods by id alone, so both filters ask the goods table. A record whose
  // goods has no row there is not found by either.
  status: (wanted, column) => [`${column('fgs_goods_id')} IN (SELECT id FROM goods WHERE status = ?)`, whole(wanted)],
  nameParams: (wanted, column) => [`${column('fgs_goods_id')} IN (SELECT id FROM goods WHERE instr(searched, lower(?)))`, text(wanted)],
}, context))

serve(fxzx.getFxzxItemData, ({ fxGoodsId }, context) => {
  // Takes the commissions out of the item, since the page gets them apart, with a row for each
  // present level and none for a level that is gone.
  const { commissions, ...goodsItem } = goods.read(fxGoodsId, context)
  return { goodsItem, amountData: commissionsFor(context, commissions) }
})

serve(fxzx.getFxzxGoodsAmountData, (_, context) => commissionsFor(context))

serve(fxzx.verifyGoods, ({ fxGoodsId }, { db }) => void checkFree(db, fxGoodsId))

/**
 * Gives back the id as a number, ready to be saved; verifyGoods throws it away and just wants the
 * refusal.
 */
function checkFree(db: Database, id: unknown) {
  if (!goodsWith(db, id)) refuse('请选择绑定商品')
  if (ofGoods(db, id)) refuse('商品已存在')
  return whole(id)
}

serve(fxzx.setFxzxData, ({ id, fgs_goods_id, fgs_is_fxzx, fgs_amount_type, fxzxAmountData }, context) => {
  const commissions = fxzxAmountData && records<Commission>(fxzxAmountData).map((each) => commissionWith(each, whole(each.fgm_level_id)))
  // The goods is set when the record is made and left out of later saves, so an edit can't move a
  // record to other goods, nor trip over its own record in checkFree.
  const isNew = !whole(id)
  goods.save({ id, fgs_is_fxzx, fgs_amount_type, commissions, ...(isNew && { fgs_goods_id: checkFree(context.db, fgs_goods_id) }) }, context)
})

serve(fxzx.delGoodsAll, goods.remove)
