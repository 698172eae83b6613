/*
 * Saves and reads one member's record, lists the card levels and hands on the track operations
 * from track.ts.
 */
import type { MemberLevel } from './memberLevel.ts'
import type { MemberCard, MemberChange } from './memberList.ts'
import { askAll, save, view } from './operation.ts'

export { delTrack, getTrackListData, setTrackData } from './track.ts'

export const setData = save<MemberChange>('v3/member/')
export const getItemData = view<MemberCard>('v3/member/view')
export const getLevelAll = askAll<void, MemberLevel>('v3/level/lists')
