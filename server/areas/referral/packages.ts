/*
 * Serves the benefit packages that agent levels grant, and the reading and saving of levels in
 * both schemes. A market level keeps package ids: reading swaps them for whole packages, saving
 * turns packages back into ids. For that to work an id must go on leading to a package, so one in
 * use can't be deleted.
 */
import * as fxzx from '#store/fxzx.ts'
import * as market from '#store/market.ts'
import { serve, type Context } from '../../http/serve.ts'
import { records } from '../../kit/input.ts'
import { findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { serveGiftRule } from '../cards/giftRules.ts'
import type { GiftIds } from '../cards/gifts.ts'
import { levelFields, levelsOf, packageLists } from './levels.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    benefitPackage: market.BenefitPackage & GiftIds
  }
}

const packages = serveGiftRule({
  kind: 'benefitPackage',
  nameOf: ({ pmp_name }) => pmp_name,
  list: market.getPackageListData, read: market.getPackageItemData, part: 'package', save: market.setPackageData, remove: market.delPackageAll,
  filters: { packageName: ['pmp_name'] },
  order: 'pmp_sort',
  blank: { pmp_sort: 0, pmp_fxzx_amount: 0, pmp_fxzx_proportion: 0, pmp_give_balance: 0, pmp_give_integral: 0 },
  needs: { pmp_name: '请输入权益名称' },
  numbers: ['pmp_fxzx_amount', 'pmp_fxzx_proportion', 'pmp_give_balance', 'pmp_give_integral'],
  // The sort is up to nine digits, so 0 passes, while a sign, a point or nothing at all is
  // refused.
  wrong: ({ pmp_sort, pmp_fxzx_proportion }) =>
    !/^\d{1,9}$/.test(String(pmp_sort)) ? '请输入正确的排序' : Number(pmp_fxzx_proportion) > 99.9 && '佣金比例支持0到99.9',
  kept({ id }, context) {
    // Looks through the lists for new members as well as those for agents, and names the first
    // level found.
    const level = levelsOf.market.all({}, {}, context).find((each) => packageLists.some((list) => each[list]?.includes(id)))
    return level !== undefined && `分佣等级【${level.pfl_name}】使用该权益，不能删除`
  },
})

const eachList = <Result>(work: (list: market.PackageList) => Result) => Object.fromEntries(packageLists.map((list) => [list, work(list)])) as Record<market.PackageList, Result>

serve(fxzx.getItemData, levelsOf.fxzx.read)
// Undoes what show did for the page: levelFields drops goodsData and makes number lists of the
// texts, '3,5' becoming [3, 5].
serve(fxzx.setData, (level, context) => levelsOf.fxzx.save(levelFields(level), context))

serve(market.getItemData, (id, context) => {
  const level = levelsOf.market.read(id, context)
  return { level, ...eachList((list) => (level[list] ?? []).map((granted) => packages.read(granted, context))) }
})

// The lists come after levelFields, so that ids replace the packages sent. A list that wasn't sent
// stays undefined, while an empty one is saved as empty.
serve(market.setData, (level, context) => levelsOf.market.save({ ...levelFields(level), ...eachList((list) => level[list] && grantedIds(level[list], context)) }, context))

/**
 * One unknown package refuses the whole save, before the level is touched.
 */
const grantedIds = (granted: unknown, { db }: Context) =>
  records(granted).map(({ id }) => findRecord(db, 'benefitPackage', id)?.id ?? refuse('权益不存在或已被删除'))
