/*
 * Binds the calls for member tags. The tags themselves are listed, counted, saved and deleted,
 * while `getTagData` and `setTagData` read and write which of them a member has.
 */
import type { MemberCard } from './memberList.ts'
import { change, get, getAll, remove, save, view, type Id, type Paged } from './operation.ts'

export interface MemberTag {
  id: Id
  mti_name: string
  mti_content?: string
  /** 1 on, 0 off. */
  mti_status: Id
}

export const getMemberList = get<{ text?: string; currentTagId: Id; page: number; pSize: number; state?: Id }, Paged<MemberCard>>('v3/member-tag')
export const getMembertagList = get<{ text?: string; page: number; pSize: number }, Paged<MemberTag>>('v3/member-tag/list')
export const getMembertagCount = getAll<void, { name: string; value: number }>('v3/member-tag/count')
export const getItemData = view<MemberTag>('v3/member-tag/view')
export const setData = save<Partial<MemberTag>>('v3/member-tag/')
/**
 * Takes the bare id, which goes into the address.
 */
export const delData = remove('v3/member-tag/delete')
export const getTagData = get<{ memberId?: Id }, { haveTag?: MemberTag[]; notTag?: MemberTag[] }>('v3/member-tag/data')
/**
 * Wants whole tags, not their ids, and is marked repeatable, so the same list may arrive twice.
 */
export const setTagData = change<{ memberId: Id; memberTagData: MemberTag[] }>('v3/member-tag/setlink')
export const getAllTag = getAll<void, MemberTag>('v3/member-tag/all-list')
