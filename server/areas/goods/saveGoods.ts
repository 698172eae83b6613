import type { Goods, SpecificationGroup } from '#store/goodsManage.ts'
import type { Database, Row, Value } from '../../kit/database.ts'
import { amount, text, whole } from '../../kit/input.ts'
import { refuse } from '../../kit/refuse.ts'
import { saveRow } from '../../kit/rows.ts'
import { packageWith } from './packageWith.ts'

type Take = (value: unknown) => Value
type Columns<Fields> = Partial<Record<keyof Fields, [column: string, take: Take]>>

const hundredths: Take = (value) => Math.round(amount(value) * 100)
const reference: Take = (value) => whole(value) || null
const short: Take = (value) => text(value, 50)
const oneOf = (...codes: number[]): Take => (value) => codes.includes(whole(value)) ? whole(value) : refuse('提交的内容不正确')

/** The given fields, as their columns take them. */
const valuesOf = <Fields extends object>(columns: Columns<Fields>, fields: Fields): Record<string, Value> =>
  Object.fromEntries(Object.entries<[string, Take] | undefined>(columns).flatMap(([field, column]) => {
    const value = fields[field as keyof Fields]
    return column && value !== undefined ? [[column[0], column[1](value)]] : []
  }))

const goodsColumns = {
  goo_name: ['name', (value) => text(value, 200) || refuse('请填写商品名称')],
  goo_nick: ['nickname', short],
  goo_pinYin: ['initials', short],
  goo_code: ['code', short],
  goo_sort: ['sort', (value) => whole(text(value).replace(/^\+/, ''))],
  goo_status: ['status', oneOf(1, 2)],
  goo_goodsOrService: ['kind', oneOf(1, 2, 3)],
  goodsTypeId: ['type', reference],
  goodsUnit_id: ['unit', reference],
  goo_price: ['price', hundredths],
  goo_listPrice: ['list_price', hundredths],
  goo_purchasePrice: ['cost', hundredths],
  goo_size: ['specified', oneOf(0, 1)],
  goo_discountType: ['level_pricing', oneOf(0, 1, 2)],
} satisfies Columns<Goods>

/** What pages send back with goods, though it follows from other tables. */
type Derived = 'id' | 'goodsType' | 'goodsUnit' | 'coverImage' | 'loopImage' | 'gn_number' | 'children'

/** What else is kept of goods. */
const particulars = Object.keys({
  goo_is_weigh: true, goo_ifGoodsPackage: true, goo_description: true, goo_content: true, goo_cover_image: true, goo_loop_image: true,
} satisfies Record<Exclude<keyof Goods, keyof typeof goodsColumns | Derived>, true>) as (keyof Goods)[]

const codesOf = ({ sql }: Database, goods = 0) => sql.all`SELECT code FROM codes WHERE goods = ${goods}`.map(({ code }) => String(code))

/** At the till a bar code means one article. What two have shared before doesn't keep one from changing something else. */
function checkCodes(db: Database, goods: number, before: string[]) {
  for (const code of codesOf(db, goods)) {
    const other = !before.includes(code) && db.sql.get`SELECT name FROM codes WHERE code = ${code} AND goods <> ${goods}`
    if (other) refuse(`条码${code}已被商品“${other.name}”使用`)
  }
}

/** Writes the given fields of goods, of new ones without an id, and leaves the others as they are. */
export function saveGoods(db: Database, id: number | undefined, fields: Partial<Goods>, now: number) {
  const codes = codesOf(db, id)
  const known = id ? JSON.parse(String((db.sql.get`SELECT data FROM goods WHERE id = ${id}` ?? refuse('商品不存在或已被删除')).data)) : {}
  for (const field of particulars) if (fields[field] !== undefined) known[field] = fields[field]
  const goods = saveRow(db, 'goods', id, { ...valuesOf(goodsColumns, fields), data: JSON.stringify(known), ...(!id && { created: now }) })
  checkCodes(db, goods, codes)
  return goods
}

/** A specification: one value of each group, by their ids, and what it has of its own. */
export interface SpecificationLine {
  values: number[]
  code?: unknown
  unit?: unknown
  price?: unknown
  listPrice?: unknown
  cost?: unknown
}

const lineColumns: Columns<SpecificationLine> = {
  code: ['code', short], unit: ['unit', reference], price: ['price', hundredths], listPrice: ['list_price', hundredths], cost: ['cost', hundredths],
}

/** What stands in place of the values of one that was removed. */
const removed = (id: number) => `removed ${id}`

/**
 * Writes the groups of values that goods come in and the specifications that these make, and gives the specifications' ids.
 * One with the same values as before stays what it was, whatever comes and goes beside it. New values have ids below 0, by
 * which the lines name them.
 */
export function saveSpecifications(db: Database, goods: number, groups: SpecificationGroup[], lines: SpecificationLine[]) {
  const { sql } = db
  const codes = codesOf(db, goods)
  const stored: Row[] = sql.all`SELECT id, value_ids, title, (SELECT sum(quantity) FROM stock WHERE specification = specifications.id) quantity FROM specifications
    WHERE goods = ${goods} OR goods IS NULL AND id IN (SELECT specification FROM stock WHERE goods = ${goods})`
  let last = Math.max(0, ...stored.flatMap(({ value_ids }) => value_ids.split(',').map((id: string) => Number(id) || 0)), ...groups.flatMap(({ layoutItem }) => layoutItem.map(({ id }) => Number(id) || 0)))
  const values = new Map<number, { id: number; name: string; group: number }>()
  const kept = groups.map(({ mainValue, layoutItem }, group) => ({
    mainValue: text(mainValue, 50),
    layoutItem: layoutItem.map(({ id, itemValue }) => {
      const value = { id: Number(id) > 0 ? Number(id) : ++last, name: text(itemValue, 50) || refuse('请填写子规格的名称'), group }
      if ([...values.values()].some((other) => other.group === group && other.name === value.name)) refuse(`子规格${value.name}重复`)
      values.set(Number(id), value)
      return { id: value.id, itemValue: value.name }
    }),
  }))

  const taken = new Set<string>()
  const ids = lines.map((line, sort) => {
    const own = line.values.map((id) => values.get(id) ?? refuse('规格已变化，请重新生成规格数据表'))
    if (own.length !== kept.length || new Set(own.map(({ group }) => group)).size !== kept.length) refuse('每种规格需要各选一项')
    const value_ids = own.map(({ id }) => id).toSorted((a, b) => a - b).join(',')
    if (taken.has(value_ids)) refuse('规格明细重复，请重新生成规格数据表')
    taken.add(value_ids)
    const title = own.map(({ name }) => name).join('/')
    const known = stored.find((each) => each.value_ids === value_ids)
    const gone = stored.find((each) => each.value_ids === removed(each.id) && each.title === title)
    // Nobody could tell the two apart.
    if (known && gone?.quantity) refuse(`已删除的规格${title}还有退回的库存，请使用其他名称`)
    const before = known ?? gone
    return saveRow(db, 'specifications', before?.id, { goods, value_ids, sort, title, ...valuesOf(lineColumns, line) })
  })
  for (const specification of stored) if (!ids.includes(specification.id)) removeSpecification(db, goods, specification)
  sql.run`UPDATE goods SET specified = 1, value_groups = ${JSON.stringify(kept)} WHERE id = ${goods}`
  checkCodes(db, goods, codes)
  return ids
}

function removeSpecification(db: Database, goods: number, { id, title, value_ids }: Row) {
  const { sql } = db
  const stock = sql.get`SELECT sum(quantity) quantity FROM stock WHERE goods = ${goods} AND specification = ${id}`!
  // What has come back stays until it is sold. The page of the specifications doesn't know it.
  if (stock.quantity && value_ids === removed(id)) return
  if (stock.quantity) refuse(`规格${title}还有库存，不能删除`)
  const holder = packageWith(db, goods, id)
  if (holder) refuse(`套餐【${holder}】包含规格${title}，不能删除`)
  sql.run`DELETE FROM level_prices WHERE goods = ${goods} AND specification = ${id}`
  if (stock.quantity === null) sql.run`DELETE FROM specifications WHERE id = ${id}`
  else sql.run`UPDATE specifications SET goods = NULL, value_ids = ${removed(id)}, code = '', unit = NULL WHERE id = ${id}`
}

/** What members of a level pay for goods, or for one of their specifications. */
export interface LevelPrice {
  level: number
  specification?: number
  /** A percentage. */
  discount?: unknown
  price?: unknown
}

/** Sets the given discounts and prices and leaves the others: who sends them may not know a new level yet. */
export function saveLevelPrices({ sql }: Database, goods: number, prices: LevelPrice[]) {
  for (const { level, specification = 0, ...given } of prices) {
    if (amount(given.discount) > 100) refuse('折扣不能大于100')
    const [discount, price] = [given.discount, given.price].map((value): Value => value === undefined ? null : hundredths(value))
    sql.run`INSERT INTO level_prices (goods, specification, level, discount, price)
      VALUES (${goods}, ${specification}, ${level}, coalesce(${discount}, 0), coalesce(${price}, 0))
      ON CONFLICT DO UPDATE SET discount = coalesce(${discount}, discount), price = coalesce(${price}, price)`
  }
}

/** Replaces what a package holds. */
export function saveParts({ sql }: Database, goods: number, parts: { goods: number; specification: number; quantity: unknown }[]) {
  sql.run`DELETE FROM package_parts WHERE package = ${goods}`
  for (const part of parts) {
    const { changes } = sql.run`INSERT INTO package_parts (package, goods, specification, quantity)
      SELECT ${goods}, id, ${part.specification}, ${hundredths(part.quantity)} FROM goods WHERE id = ${part.goods} AND kind = 1
        AND (specified = 0 AND ${part.specification} = 0 OR EXISTS (SELECT 1 FROM specifications WHERE id = ${part.specification} AND goods = ${part.goods}))`
    if (!changes) refuse('套餐中有商品不存在，或没有选择规格')
  }
}
