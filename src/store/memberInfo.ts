import type { MemberLevel } from './memberLevel.ts'
import type { MemberCard, MemberChange } from './memberList.ts'
import { askAll, change, save, view, type Id } from './operation.ts'

export { getTrackListData, setTrackData } from './track.ts'

export const setData = save<MemberChange>('v3/member/')
export const getItemData = view<MemberCard>('v3/member/view')
export const getLevelAll = askAll<void, MemberLevel>('v3/level/lists')
export const delTrack = change<{ id: Id }>('track/v1/record/alldel')
