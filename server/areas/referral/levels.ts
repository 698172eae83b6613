import { formatAmount } from '#shared/amount.ts'
import type { DistributionLevel } from '#store/fxzx.ts'
import type { PackageList } from '#store/market.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import { text, whole } from '../../kit/input.ts'
import type { Database } from '../../kit/database.ts'
import type { Condition } from '../../kit/lists.ts'
import { picture } from '../../kit/pictures.ts'
import { findRecord, recordsOf } from '../../kit/records.ts'
import { goodsWith } from '../goods/goods.ts'
import { schemes, type Scheme } from './schemes.ts'

/** Those of agents grant packages, kept by their ids: each gives what it says when a bill is paid. */
type Level = DistributionLevel & Partial<Record<PackageList, number[]>>

declare module '../../kit/records.ts' {
  interface Kinds {
    fxzxLevel: Level
    marketLevel: Level
  }
}

const listsOf = (...who: string[]) => who.flatMap((each) => ['Bind', 'FirstConsume', 'Consume'].map((when) => `${each}${when}PackageData`)) as PackageList[]
/** What agents are granted, and what a new member is, too. */
const earningLists = listsOf('one', 'two', 'three')
export const packageLists = [...listsOf('new'), ...earningLists]

const weights = ['一级', '二级', '三级', '四级', '五级', '六级', '七级', '八级', '九级', '十级']
/** What the conditions 1 to 11 ask for. The last one, 12, is that certain goods were bought. */
export const thresholds = [
  'pfl_order_amount', 'pfl_order_quantity', 'pfl_one_order_amount', 'pfl_one_order_quantity', 'pfl_self_order_amount', 'pfl_self_order_quantity',
  'pfl_son_member_quantity', 'pfl_son_fxzx_quantity', 'pfl_one_member_quantity', 'pfl_one_fxzx_quantity', 'pfl_take_fxzx_amount',
] as const
const rates = ['pfl_one_fxzx_proportion', 'pfl_two_fxzx_proportion', 'pfl_three_fxzx_proportion'] as const

function serveLevels({ scheme, client, person }: typeof schemes[number]) {
  const kind = `${scheme}Level` as const
  const levels = servePlain({
    kind,
    list: client.getListData, all: client.getLevelList, remove: client.delAll,
    filters: { levelName: ['pfl_name'] },
    order: 'pfl_weights',
    blank: { pfl_type: 1, pfl_status: 1 },
    needs: { pfl_name: '请输入名称', pfl_weights: '请选择等级权重' },
    numbers: [...rates, ...thresholds],
    // Whoever is admitted without a choice gets the level of weight 0: there is always exactly one.
    wrong({ id, pfl_weights, pfl_status, ...level }, { db }) {
      const weight = text(pfl_weights)
      const taken = recordsOf(db, kind).filter((other) => other.id !== id).map((other) => text(other.pfl_weights))
      return !/^(10|\d)$/.test(weight) ? '请选择等级权重'
        : weight !== '0' && !taken.includes('0') ? '必须有一个默认等级'
        : taken.includes(weight) ? (weight === '0' ? '已有默认等级' : '该权重已被其他等级使用')
        : weight === '0' && text(pfl_status) !== '1' ? '默认等级不能关闭'
        : rates.some((rate) => formatAmount(level[rate]) > 99.9) && '佣金比例支持0到99.9'
    },
    kept: ({ id, pfl_weights }, { db }) =>
      text(pfl_weights) === '0' ? '默认等级不能删除'
      : Boolean(db.sql.get`SELECT 1 FROM records people WHERE kind = ${`${scheme}Member`} AND data ->> 'pfm_level_id' = ${id}
          AND (data ->> 'pfm_weights' >= 0 OR EXISTS (SELECT 1 FROM earnings WHERE earner = people.id)) LIMIT 1`) && `该等级已有${person}，不能删除，可以改为关闭`,
    show: ({ pfl_upgrade_property, pfl_buy_goods_id, ...level }, { db }) => ({
      // What a level earns is told also where it is nothing.
      ...scheme === 'market' ? { commissionPackages: packagesOf(db, level) } : Object.fromEntries(rates.map((rate) => [rate, level[rate] ?? ''])),
      pfl_upgrade_property: String(pfl_upgrade_property ?? ''),
      pfl_buy_goods_id: String(pfl_buy_goods_id ?? ''),
      goodsData: codes(pfl_buy_goods_id ?? '')!.map((id) => {
        const { name = '商品已删除', data = '{}' } = goodsWith(db, id) ?? {}
        return { goodsName: name, coverImage: picture(db, JSON.parse(data).goo_cover_image) }
      }),
    }),
  })

  serve(client.getLevelOption, ({ weights: own, default: isDefault }, { db }) => {
    const taken = recordsOf(db, kind).map(({ pfl_weights }) => text(pfl_weights))
    return {
      levelOptions: weights.map((label, index) => ({ label, value: index + 1, disable: taken.includes(String(index + 1)) && text(own) !== String(index + 1) })),
      defaultLevel: isDefault || !taken.includes('0') ? 0 : 1,
    }
  })
  return levels
}

/** What the agents of a level earn by, each once. */
function packagesOf(db: Database, level: Partial<Record<PackageList, number[]>>) {
  const granted = new Set(earningLists.flatMap((list) => level[list] ?? []))
  return [...granted].flatMap((id) => findRecord(db, 'benefitPackage', id) ?? [])
    .filter((each) => formatAmount(each.pmp_fxzx_amount) || formatAmount(each.pmp_fxzx_proportion))
}

/** A list of numbers, which may also have come as text. */
export const codes = (value: unknown) => value === undefined ? undefined : String(value ?? '').split(',').filter(Boolean).map(Number)

/** A level as it is kept. Some pages say that it is off by 2, others by -1. */
export const levelFields = <Level extends Partial<DistributionLevel>>({ goodsData: _, commissionPackages: __, pfl_upgrade_property, pfl_buy_goods_id, pfl_status, ...level }: Level) => ({
  ...level,
  pfl_status: text(pfl_status) === '2' ? -1 : pfl_status,
  pfl_upgrade_property: codes(pfl_upgrade_property),
  pfl_buy_goods_id: codes(pfl_buy_goods_id),
})

export const levelsOf = Object.fromEntries(schemes.map((each) => [each.scheme, serveLevels(each)])) as Record<Scheme, ReturnType<typeof serveLevels>>

/** Whether the level that a column names has a weight. Lists ask for 0 by 11, as a filter of 0 is none. */
export const hasWeight = (scheme: Scheme, column: string, wanted: unknown): Condition =>
  [`${column} IN (SELECT id FROM records WHERE kind = ? AND CAST(data ->> 'pfl_weights' AS INTEGER) = ?)`, `${scheme}Level`, whole(wanted) % 11]
