import { ask, change, get, getAll, remove, save, view, type Id, type Paged } from './operation.ts'
import type { Picture } from './upload.ts'

/** A number of uses of goods and services, sold at one price. */
export interface CountPackage {
  id: Id
  grp_name: string
  grp_packagePrice: number | string
  /** 1 on sale, 2 off sale. */
  grp_status?: Id
  /** 1 for ever, 2 for a number of periods (the start) of a kind (the end), 3 from start to end. */
  grp_timeType: Id
  grp_startTime: number | string
  grp_endTime: number | string
  grp_content?: string
  grp_coverImage?: Id
  coverImage?: Picture
  grp_property?: Id
  grp_totalFrequency?: number | string
  grp_rebate?: Id
  grp_summary?: string
  rechargeDetail?: CountPackageLine[]
}

export interface CountPackageLine {
  id?: Id
  package_id?: Id
  goods_id: Id
  /** 0 for goods without specifications. */
  spe_id: Id
  grc_goodsName: string
  grc_speName?: string
  grc_count: number | string
  /** The period in which only so many uses are allowed; 1 for no limit. */
  grc_limitTime: Id
  grc_limitCount: number | string
  grc_originalPrice: number | string
  grc_totalPrice: number | string
  grc_totalCost?: number | string
  grp_name?: string
  grp_timeType?: Id
  grp_startTime?: number | string
  grp_endTime?: number | string
}

export const limitOptions = [
  { label: '永久有效', value: '1' },
  { label: '相对时间', value: '2' },
  { label: '指定时间', value: '3' },
]

export const timeOptions = [
  { value: '1', label: '年' },
  { value: '2', label: '季度' },
  { value: '3', label: '月' },
  { value: '4', label: '周' },
  { value: '5', label: '天' },
]

export const roleOptions = [
  { title: '不限制', id: '1' },
  { title: '年', id: '2' },
  { title: '季度', id: '3' },
  { title: '月', id: '4' },
  { title: '周', id: '5' },
  { title: '日', id: '6' },
]

export const getData = get<{ text?: string; mode?: Id; pageIndex: number; pSize: number }, Paged<CountPackage>>('v3/goods-count')
export const getItem = view<CountPackage>('v3/goods-count/view')
export const setData = save<{ id?: Id; recPackageInfo: Partial<CountPackage>; specNewsData: CountPackageLine[] }>('v3/goods-count/')
export const delData = remove('v3/goods-count/delete')
export const delAll = change<{ id: Id }>('v3/goods-count/delall')
export const setDataMode = change<{ id: Id; grp_status: Id }>('v3/goods-count/editbut')
export const getDetails = ask('v3/goods-count/details')
export const getAllData = getAll<{ grp_property?: Id } | void, CountPackage>('v3/goods-count/alldata')
export const check = ask('v3/goods-count/check')
