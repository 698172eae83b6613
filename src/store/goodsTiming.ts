import { change, get, getAll, removeOne, save, view, type Id, type Paged } from './operation.ts'
import type { Picture } from './upload.ts'

/** Minutes of services, sold at one price. */
export interface TimePackage {
  id: Id
  gtg_name: string
  gtg_selling_price: number | string
  /** 1 on sale, 2 off sale. */
  gtg_status?: Id
  /** 1 for ever, 2 for a number of periods (the start) of a kind (the end), 3 from start to end. */
  gtg_time_type: Id
  gtg_time_start: number | string
  gtg_time_end: number | string
  gtg_description?: string
  gtg_cover_image?: Id
  coverImage?: Picture
  detail?: TimePackageLine[]
}

export interface TimePackageLine {
  id?: Id
  tgd_goods_id: Id
  /** 0 for goods without specifications. */
  tgd_spe_id: Id
  tgd_goods_name: string
  tgd_spe_name?: string
  /** Of a minute, in a package; of all minutes, in a cart. */
  tgd_subtotal_price: number | string
  /** 1 minutes as typed, 2 worked out from a number of units. */
  tgd_time_compute_type: Id
  tgd_time_compute_duration: number | string
  tgd_time_compute_model: Id
  tgd_time_compute_number: number | string
}

export const timeStatus = [
  { label: ' 永久有效', value: '1' },
  { label: '相对时间', value: '2' },
  { label: '指定时间', value: '3' },
]

export const timeModel = [
  { label: '年', value: '1' },
  { label: '季度', value: '2' },
  { label: '月', value: '3' },
  { label: '周', value: '4' },
  { label: '日', value: '5' },
]

export const groupStatus = [
  { label: '正常', value: '1' },
  { label: '停售', value: '2' },
]

export const timeType = [
  { label: '年', value: '1' },
  { label: '季度', value: '2' },
  { label: '月', value: '3' },
  { label: '周', value: '4' },
  { label: '天', value: '5' },
]

export const timeData = [
  { label: '固定时间', value: '1' },
  { label: '时效计算器', value: '2' },
]

export const getListData = get<{ groupName?: string; groupStatus?: Id; page: number; pSize: number }, Paged<TimePackage>>('v3/timing')
export const setData = save<Partial<TimePackage> & { detailData?: TimePackageLine[] }>('v3/timing/')
export const getItemData = view<TimePackage>('v3/timing/view')
export const deleteAll = removeOne('v3/timing/alldel')
export const deleteDetail = change('v3/timing/deldetail')
export const getAllData = getAll<void, TimePackage>('v3/timing/alldata')
