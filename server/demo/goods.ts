/*
 * Saves the catalogue's goods, services and packages, and gives back what can be sold with the ids
 * it got. A ware without sizes becomes one entry; one with sizes becomes an entry for each size,
 * with its own price, code and specification. Goods come first because packages are made up of
 * them.
 */
import type { OnSale } from '../areas/demo.ts'
import { saveGoods, saveLevelPrices, saveParts, saveSpecifications } from '../areas/goods/saveGoods.ts'
import { goods, levels, memberDiscounts, memberPrices, packages, services, type Ware } from './catalogue.ts'
import type { Writer } from '../kit/writer.ts'

export type Sold = OnSale & Ware

/** Puts goods, services and packages on the menu. */
export function addGoods({ db, desk: { now }, picture, named }: Writer, levelIds: number[]) {
  let types = 0
  const typeOf = named('goodsType', (gt_name) => ({ gt_name, gt_sort: String(types++), gt_ifSetStore: 1, gt_pid: 0 }))
  const unitOf = named('goodsUnit', (gu_name) => ({ gu_name, gu_sort: 0 }))
  // Finds the id by position, so levelIds must be in the order of the catalogue's levels, and the
  // name must be one of theirs.
  const levelOf = (name: string) => levelIds[levels.findIndex(({ mcl_level_name }) => mcl_level_name === name)]!

  const add = (ware: Ware, kind: 1 | 2, index: number): Sold[] => {
    const { name, type, unit, price, cost, initials, shape, colours, sizes = [] } = ware
    // The first of the goods gets 691000001. A last digit is added to it: 0 for the ware itself, 1
    // for its first size, so 6910000010 and 6910000011.
    const code = `69${kind}00${String(index + 1).padStart(4, '0')}`
    // A discount for the whole type goes before prices set for the single ware when the kind of
    // discount is chosen.
    const discounts = memberDiscounts[type]
    const id = saveGoods(db, undefined, {
      goo_name: name, goo_code: `${code}0`, goo_pinYin: initials, goo_nick: name.slice(0, 2), goo_sort: index, goo_goodsOrService: kind,
      goodsTypeId: typeOf(type, { gt_goods_type: kind }), goodsUnit_id: unitOf(unit, { gu_goodsOrService: kind }),
      goo_price: price, goo_listPrice: price, goo_purchasePrice: cost, goo_cover_image: picture(shape, ...colours),
      goo_discountType: discounts ? 1 : memberPrices[name] ? 2 : 0,
    }, now)
    saveLevelPrices(db, id, Object.entries(discounts ?? {}).map(([level, discount]) => ({ level: levelOf(level), discount })))
    if (!sizes.length) return [{ ...ware, goods: id, specification: 0, sizeName: '', code: `${code}0` }]

    // The sizes have no ids yet, so value and line find each other by the same negative number: -1
    // for the first size, -2 for the second.
    const values = sizes.map(([itemValue], each) => ({ id: -1 - each, itemValue }))
    const lines = sizes.map(([, sizePrice], each) => ({ values: [-1 - each], code: `${code}${each + 1}`, price: sizePrice, listPrice: sizePrice, cost }))
    const specifications = saveSpecifications(db, id, [{ mainValue: '规格', layoutItem: values }], lines)
    for (const [level, prices] of Object.entries(memberPrices[name] ?? {})) {
      // Prices are matched to sizes by position, so the catalogue has to list them in the same
      // order as the sizes.
      saveLevelPrices(db, id, prices.map((levelPrice, each) => ({ level: levelOf(level), specification: specifications[each], price: levelPrice })))
    }
    return sizes.map(([sizeName, sizePrice], each) =>
      ({ ...ware, price: sizePrice, goods: id, specification: specifications[each]!, sizeName, code: `${code}${each + 1}` }))
  }
  const wares = goods.flatMap((ware, index) => add(ware, 1, index))
  // Services count on from the last of the goods, which keeps them behind the goods in goo_sort.
  const served = services.flatMap((ware, index) => add(ware, 2, goods.length + index))

  for (const [index, { name, initials, price, parts }] of packages.entries()) {
    const id = saveGoods(db, undefined, {
      goo_name: name, goo_code: `6930000${index + 1}0`, goo_pinYin: initials, goo_nick: name.slice(0, 2), goo_sort: 100 + index, goo_goodsOrService: 3,
      goodsTypeId: typeOf('套餐', { gt_goods_type: 3 }), goodsUnit_id: unitOf('份', { gu_goodsOrService: 3 }), goo_price: price,
      goo_cover_image: picture('basket', '#b08968', '#7f5539'),
    }, now)
    // A part is looked up by both name and size among the goods, not among the services.
    saveParts(db, id, parts.map(([part, size, quantity]) => ({ ...wares.find((each) => each.name === part && each.sizeName === size)!, quantity })))
  }
  return { wares, services: served }
}
