import { get, put, removeOne, save, view, type Id, type Paged } from './operation.ts'
import type { Picture } from './upload.ts'

export interface Entry {
  id: Id
  ptr_member_id?: Id
  ptr_title: string
  ptr_detail: string
  ptr_loop_image?: Id[]
  loopImage?: Picture[]
  /** The filled form that belongs to it. */
  prt_form_id?: Id
  created_at: number
}

/** Carries the answers to the tracking form, too, each under its column's field. */
export type TrackEntry = Entry & Record<string, any>

export const getStatus = get<void, { track_config_from: Id }>('track/v1/setting')
export const setStatus = put('track/v1/setting/status')

export const getTrackListData = get<{ name?: string; text?: string; overtime?: Id; currentMemberId?: Id; member_id?: Id; page?: number; pSize?: number }, Paged<TrackEntry>>('track/v1/record')
export const getMemberListData = get('track/v1/record/member')
export const getItemData = view<TrackEntry>('track/v1/record/view')
export const setTrackData = save<Partial<TrackEntry>>('track/v1/record/')
export const delTrack = removeOne('track/v1/record/alldel')
