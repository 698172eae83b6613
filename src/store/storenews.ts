import { get, remove, save, view, type Id, type Paged } from './operation.ts'
import type { Picture } from './upload.ts'

/** An announcement of a store. */
export interface StoreNews {
  id: Id
  sn_title: string
  /** 1 shown, 2 hidden. */
  sn_status: Id
  /** HTML. */
  sn_content?: string
  sn_picture?: Id
  coverImage?: Picture | null
  created_at?: number
}

export const getListData = get<{ text?: string; page: number; pSize: number }, Paged<StoreNews>>('v3/storenews')
export const getItem = view<StoreNews>('v3/storenews/view')
export const setData = save<Partial<StoreNews>>('v3/storenews/')
export const delData = remove('v3/storenews/delete')
