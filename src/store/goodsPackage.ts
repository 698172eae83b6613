/*
 * Extends goods with the lines that make up a package and binds the package operations. Reading
 * gives one object with its lines inside, while saving sends the package and the lines apart.
 */
import type { Goods } from './goodsManage.ts'
import { change, get, removeOne, save, view, type Id, type Paged } from './operation.ts'

export interface GoodsPackage extends Goods {
  goodsPackageDetail?: GoodsPackageLine[]
}

/**
 * specification_id and gpd_goodsGenre must agree: 0 goes with 1, and a specification's id, say 37,
 * with 2.
 */
export interface GoodsPackageLine {
  id?: Id
  goods_id: Id
  /** 0 for goods without specifications. */
  specification_id: Id
  /** 1 goods without specifications, 2 one specification. */
  gpd_goodsGenre: Id
  gpd_goodsName: string
  specificationName?: string
  gpd_goodsBarcode: string
  gpd_goodsPrice: number | string
  gpd_packagePrice: number | string
  gpd_goodsNumber: number | string
  gpd_priceSubtotal: number | string
}

export const getListData = get<{ text?: string; type?: Id; page: number; pSize: number }, Paged<GoodsPackage>>('v3/goods-package')
export const getItemData = view<GoodsPackage>('v3/goods-package/view')
/**
 * Lines read as goodsPackageDetail go back as goodsPackageData, beside the form.
 */
export const addData = save<{ id?: Id; goodsPackageDataForm: Partial<GoodsPackage>; goodsPackageData: GoodsPackageLine[] }>('v3/goods-package/')
export const delData = removeOne('v3/goods-package/alldel')
export const allupdate = change('v3/goods-package/allput')
export const getUnitData = get('v3/goods-package/listre')
export const getTypeData = get('v3/goods-package/lists')
