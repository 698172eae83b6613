import type { Goods, Specification } from '#store/goodsManage.ts'
import type { GoodsUnit } from '#store/goodsUnit.ts'
import type { Id } from '#store/operation.ts'

/** Goods, or one of their specifications, as carts, packages and stock documents take them. */
export interface PickedGoods {
  /** The specification's; 0 for goods without specifications. */
  id: Id
  goods_id: Id
  main_goods_id: Id
  goo_name: string
  specificationName?: string
  goo_price: number | string
  gn_number?: number | string
  goo_code?: string
  /** 1 goods without specifications, 2 a specification. */
  goo_type: 1 | 2
  goo_goodsOrService: Id
  goo_pinYin?: string
  goo_nick?: string
  gt_name?: string
  totalCost?: number | string
  storagePrice?: number | string
  originalPrice?: number | string
  frequency: number
  limitTimes: number
  limitStatus: boolean
  limitCycle: string
  discount: number
  discountAmount: number
  purchaseAmount: number
  quantity: number
}

/** What goods, their types and their units are. */
export const goodsKinds = [
  { value: '1', label: '实物商品' },
  { value: '2', label: '服务商品' },
  { value: '3', label: '套餐商品' },
]

/** The name of goods with the specification that is meant. */
export const goodsName = (name: string, specification?: string) => specification ? `${name} ${specification}` : name

/** A unit's name; of a pair how it converts, such as 1箱=12瓶. */
export function unitText(unit: GoodsUnit | undefined) {
  return unit?.smallUnit ? `1${unit.gu_name}=${unit.gu_convert_proportion}${unit.smallUnit.gu_name}` : unit?.gu_name
}

/** A line for each specification, or one for goods without any. */
export function pickedGoods(goods: Goods): PickedGoods[] {
  return goods.children?.length ? goods.children.map((specification) => lineOf(goods, specification)) : [lineOf(goods)]
}

function lineOf(goods: Goods, specification?: Specification): PickedGoods {
  const { goo_name, goo_goodsOrService, goo_pinYin, goo_nick, goodsType } = goods
  const priced = specification
    ? {
        id: specification.id,
        goods_id: specification.goods_id,
        main_goods_id: specification.goods_id,
        specificationName: specification.sl_title,
        goo_price: specification.sl_sellingPrice,
        gn_number: specification.gn_number,
        goo_code: specification.sl_barCode,
        goo_type: 2 as const,
        totalCost: specification.sl_markedPrice,
        storagePrice: specification.sl_warehousingPrice,
      }
    : {
        id: 0,
        goods_id: goods.id,
        main_goods_id: goods.id,
        goo_price: goods.goo_price,
        gn_number: goods.gn_number,
        goo_code: goods.goo_code,
        goo_type: 1 as const,
        totalCost: goods.goo_price,
        storagePrice: goods.goo_purchasePrice,
      }
  return {
    ...priced,
    goo_name,
    goo_goodsOrService,
    goo_pinYin,
    goo_nick,
    ...(goodsType && { gt_name: goodsType.gt_name }),
    originalPrice: priced.totalCost,
    frequency: 1,
    limitTimes: 0,
    limitStatus: true,
    limitCycle: '1',
    discount: 100,
    discountAmount: 0,
    purchaseAmount: Number(priced.storagePrice) || 0,
    quantity: 1,
  }
}

/** Services lie on no shelf, and packages have no stock of their own. */
export function stockOf({ goo_goodsOrService, gn_number }: Pick<Goods, 'goo_goodsOrService' | 'gn_number'>) {
  return [gn_number, '', '按实际'][Number(goo_goodsOrService) - 1]
}
