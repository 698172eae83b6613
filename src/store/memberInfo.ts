import type { MemberCard, MemberChange } from './memberList.ts'
import type { MemberLevel } from './memberLevel.ts'
import { ask, change, get, save, view, type Id, type Paged } from './operation.ts'
import type { TrackEntry } from './track.ts'

export const setData = save<MemberChange>('v3/member/')
export const getItemData = view<MemberCard>('v3/member/view')
export const getLevelAll = ask<void, MemberLevel[]>('v3/level/lists')
export const getTrackListData = get<{ text?: string; member_id: Id; page: number; pSize: number }, Paged<TrackEntry>>('track/v1/record')
export const setTrackData = save<Partial<TrackEntry>>('track/v1/record/')
export const delTrack = change<{ id: Id }>('track/v1/record/alldel')
