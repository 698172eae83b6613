import type { MemberCard } from './memberList.ts'
import { askAll, get, post, removeAll, removeOne, save, type Id, type Paged } from './operation.ts'
import type { Picture } from './upload.ts'

export interface StorageType {
  id: Id
  pht_name: string
  /** Not told where one chooses a type. */
  pht_status?: number | string
  pht_cover_image: string
  coverImage?: Picture
  created_at: number
}

export interface StoredGoods {
  id: Id
  phr_member_id: Id
  phr_name: string
  phr_type_id: Id
  phr_quantity: number | string
  phr_remarks: string
  /** Ids of pictures: read as text joined by commas, saved as a list. */
  phr_loop_image: string | Id[]
  loopImage?: Picture[]
  created_at: number
}

type Owner = Pick<MemberCard, 'mem_memberName' | 'mem_memberCardNum' | 'mem_memberMobile'>

export type StoredGoodsView = StoredGoods & { member: Owner }

/** What is stored or taken out, one of both. */
export type MovedGoods = Partial<StoredGoods> & { id: Id; inQuantity?: Id; outQuantity?: Id }

export interface StorageMovement {
  id: Id
  /** 1 stored, any other taken out. */
  phd_status: number | string
  /** Held before the movement, moved, and left after it. */
  phd_quantity: number | string
  phd_operatel_quantity: number | string
  phd_last_quantity: number | string
  phd_remarks: string
  created_at: number
}

export const getTypeListData = get<{ typeName?: string; typeStatus?: Id; page?: number; pSize?: number }, Paged<StorageType>>('hyjc/v1/type')
export const getTypeLists = askAll<void, StorageType>('hyjc/v1/type/lists')
export const getTypeItemData = get<{ id: Id }, StorageType>('hyjc/v1/type/view')
export const setTypeData = save<Partial<StorageType>>('hyjc/v1/type/')
export const delTypeAll = removeOne('hyjc/v1/type/alldel')

export const getRecordListData = get<{ memberInfo?: string; goodsName?: string; goodsType?: Id; startTime?: number; endTime?: number; recordRemarks?: string; page?: number; pSize?: number }, Paged<StoredGoods & Owner & { type?: StorageType }>>('hyjc/v1/record')
export const getRecordItemData = get<{ id: Id }, StoredGoodsView>('hyjc/v1/record/view')
export const setRecordData = save<Partial<StoredGoods>>('hyjc/v1/record/')
export const delRecordAll = removeOne('hyjc/v1/record/alldel')

/** What was stored and taken out. */
export const getDetailListData = get<{ recordId: Id; page?: number; pSize?: number }, Paged<StorageMovement>>('hyjc/v1/detail')
export const getDetailItemData = get('hyjc/v1/detail/view')
export const setDetailData = post<{ datailData: MovedGoods[]; detailRemarks?: string }>('hyjc/v1/detail/create')
export const delDetailAll = removeAll('hyjc/v1/detail/alldel')
