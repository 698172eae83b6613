import { changeRecord } from '../kit/records.ts'
import { goods, levels, memberDiscounts, memberPrices, packages, services, type Ware } from './catalogue.ts'
import type { Writer } from './writer.ts'

/** What goes over the counter, with the ids of its records. */
export interface Sold extends Ware {
  goods: number
  specification: number
  sizeName: string
  code: string
}

/** Puts goods, services and packages on the menu. */
export function addGoods({ db, shared, picture, named }: Writer, levelIds: number[]) {
  const typeOf = named('goodsType', (gt_name) => ({ gt_name, gt_sort: '0', gt_ifSetStore: 1, gt_pid: 0 }))
  const unitOf = named('goodsUnit', (gu_name) => ({ gu_name, gu_sort: 0 }))

  const levelPrices = (values: Record<string, number> = {}, field: string, spe_id = 0) =>
    Object.entries(values).map(([level, value]) => ({ level_id: levelIds[levels.findIndex(({ mcl_level_name }) => mcl_level_name === level)], spe_id, [field]: value }))

  const add = (ware: Ware, kind: 1 | 2, index: number): Sold[] => {
    const { name, type, unit, price, cost, initials, shape, colours, sizes = [] } = ware
    const code = `69${kind}00${String(index + 1).padStart(4, '0')}`
    const id = shared('goods', {
      goo_name: name, goo_code: `${code}0`, goo_pinYin: initials, goo_nick: name.slice(0, 2), goo_sort: index, goo_goodsOrService: kind, goo_status: 1,
      goodsTypeId: typeOf(type, { gt_goods_type: kind }), goodsUnit_id: unitOf(unit, { gu_goodsOrService: kind }), goo_size: sizes.length ? 1 : 0,
      goo_price: price, goo_listPrice: price, goo_purchasePrice: cost, goo_cover_image: picture(shape, ...colours),
      goo_discountType: type in memberDiscounts ? 1 : 0, levelPrices: levelPrices(memberDiscounts[type], 'mlp_discount'),
    })
    if (!sizes.length) return [{ ...ware, goods: id, specification: 0, sizeName: '', code: `${code}0` }]
    const sold = sizes.map(([sizeName, sizePrice], each) => {
      const specification = shared('specification', {
        goods_id: id, sl_title: sizeName, sl_barCode: `${code}${each + 1}`, sl_markedPrice: sizePrice, sl_sellingPrice: sizePrice, sl_warehousingPrice: cost,
      })
      return { ...ware, price: sizePrice, goods: id, specification, sizeName, code: `${code}${each + 1}` }
    })
    const own = Object.entries(memberPrices[name] ?? {}).flatMap(([level, prices]) =>
      sold.flatMap(({ specification }, each) => levelPrices({ [level]: prices[each]! }, 'mlp_price', specification)))
    if (own.length) changeRecord(db, 'goods', { id, goo_discountType: 2, levelPrices: own })
    return sold
  }
  const wares = goods.flatMap((ware, index) => add(ware, 1, index))
  const served = services.flatMap((ware, index) => add(ware, 2, goods.length + index))

  for (const [index, { name, initials, price, parts }] of packages.entries()) {
    shared('goods', {
      goo_name: name, goo_code: `6930000${index + 1}0`, goo_pinYin: initials, goo_nick: name.slice(0, 2), goo_sort: 100 + index, goo_goodsOrService: 3, goo_status: 1,
      goodsTypeId: typeOf('套餐', { gt_goods_type: 3 }), goodsUnit_id: unitOf('份', { gu_goodsOrService: 3 }), goo_size: 0, goo_price: price,
      goo_cover_image: picture('basket', '#b08968', '#7f5539'), goo_discountType: 0,
      goodsPackageDetail: parts.map(([part, size, number], id) => {
        const ware = wares.find((each) => each.name === part && each.sizeName === size)!
        return {
          id: id + 1, goods_id: ware.goods, specification_id: ware.specification, gpd_goodsGenre: size ? 2 : 1, gpd_goodsName: part, specificationName: size,
          gpd_goodsBarcode: ware.code, gpd_goodsPrice: ware.price, gpd_packagePrice: ware.price, gpd_goodsNumber: number, gpd_priceSubtotal: ware.price * number,
        }
      }),
    })
  }
  return { wares, services: served }
}
