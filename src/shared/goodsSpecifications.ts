import type { Specification, SpecificationGroup, SpecificationRow } from '#store/goodsManage.ts'

/** What goods are sold in: a group such as the sizes, while it is edited. New values have ids below 0 until they are stored. */
export interface ValueGroup {
  mainValue: string
  layoutItem: { id: number; itemValue: string }[]
}

/** One value of each group, and what the specification has of its own. */
export interface SpecificationLine {
  /** The ids of its values: it is the same as long as it has the same, in whatever order. */
  id: string
  values: ValueGroup['layoutItem']
  own: Omit<SpecificationRow, `${'id' | 'name'}_${number}`>
}

/** The groups in the order in which a specification names its values: those with the fewest first. One without values makes no specifications. */
export function levelsOf<Group extends SpecificationGroup>(groups: readonly Group[]) {
  return groups.filter(({ layoutItem }) => layoutItem.length).toSorted((a, b) => a.layoutItem.length - b.layoutItem.length)
}

const idOf = (ids: unknown[]) => ids.map(Number).toSorted((a, b) => a - b).join()

/**
 * Makes the specifications of the groups again and again while these are edited: one that was there before keeps what it has,
 * whatever comes and goes beside it. Lines that were changed elsewhere are given with the groups.
 */
export function specificationsMaker(stored: readonly Specification[], blank: (values: SpecificationLine['values']) => SpecificationLine['own'] = () => ({})) {
  const known = new Map(stored.map((line): [string, SpecificationLine['own']] => [idOf(String(line.sl_link_id).split(',')), {
    standardStock: line.sl_inventory, standardBarCode: line.sl_barCode, standardStoragePrice: line.sl_warehousingPrice,
    standardMarkedPrice: line.sl_markedPrice, standardSellingPrice: line.sl_sellingPrice, unitId: line.sl_unit,
  }]))

  return (groups: readonly ValueGroup[], lines: readonly SpecificationLine[] = []): SpecificationLine[] => {
    for (const { id, own } of lines) known.set(id, own)
    const levels = levelsOf(groups)
    const combinations = levels.reduce<SpecificationLine['values'][]>(
      (lines, { layoutItem }) => lines.flatMap((values) => layoutItem.map((value) => [...values, value])), levels.length ? [[]] : [])
    return combinations.map((values) => {
      const ids = values.map(({ id }) => id)
      const id = idOf(ids)
      if (!known.has(id)) known.set(id, { ...pricesBefore(ids), ...blank(values) })
      return { id, values, own: known.get(id)! }
    })
  }

  /** Where a further group splits a specification, its parts begin with its prices. */
  function pricesBefore(ids: number[]) {
    const [, whole] = [...known].find(([line]) => line.split(',').every((id) => ids.includes(Number(id)))) ?? []
    const { standardStoragePrice, standardMarkedPrice, standardSellingPrice } = whole ?? {}
    return { standardStoragePrice, standardMarkedPrice, standardSellingPrice }
  }
}

/** As they are sent: a new value has no id in its group, and the rows know it by its text. */
export const sentSpecifications = (groups: readonly ValueGroup[], lines: readonly SpecificationLine[]) => ({
  oldSpecificationLayoutData: groups.filter(({ layoutItem }) => layoutItem.length).map(({ mainValue, layoutItem }): SpecificationGroup => ({
    mainValue, layoutItem: layoutItem.map(({ id, itemValue }) => (id > 0 ? { id, itemValue } : { itemValue })),
  })),
  selectRecordsArr: lines.map(({ values, own }): SpecificationRow => ({
    ...own, ...Object.fromEntries(values.flatMap(({ id, itemValue }, level) => [[`id_${level + 1}`, id], [`name_${level + 1}`, itemValue]])),
  })),
})
