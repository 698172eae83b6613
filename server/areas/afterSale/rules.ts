/*
 * Serves the after-sale log, whose entries are records of the kind track. servePlain answers list
 * and read and hands back the save used for setTrackData. Deleting is done here, because an
 * entry's filled form, found by prt_form_id, goes with it.
 */
import * as track from '#store/track.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import { ids } from '../../kit/input.ts'
import { findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { declareSettings, setting } from '../../kit/settings.ts'
import { answersIn } from '../forms/rules.ts'
import { findMember, whenErased } from '../members/members.ts'

// The log of what was done for a member after a sale. The store may add a form of its own to each entry.

declareSettings({ track_config_from: { initial: '0', wrong: (form, db) => !findRecord(db, 'form', form) && '表单不存在或已被删除' } })

serve(track.getStatus, (_, { db, store }) => ({ track_config_from: Number(setting(db, store, 'track_config_from')) }))

/**
 * Makes track a known kind with its own type for the functions that handle records.
 */
declare module '../../kit/records.ts' {
  interface Kinds {
    track: track.Entry
  }
}

const entries = servePlain({
  kind: 'track',
  list: track.getTrackListData, read: track.getItemData,
  filters: { text: ['ptr_title'], member_id: 'ptr_member_id', currentMemberId: 'ptr_member_id', name: false, overtime: false },
  needs: { ptr_member_id: '请先选择会员', ptr_title: '请输入标题', ptr_detail: '请输入添加内容' },
  pictures: { ptr_loop_image: 'loopImage' },
  wrong: ({ ptr_member_id }, { db }) => !findMember(db, { id: ptr_member_id }) && '会员不存在',
  // The entry is spread last, so an answer named like one of its fields can't replace that field.
  show: (entry, { db }) => ({ ...answersIn(db, entry.prt_form_id), ...entry }),
})

// An entry comes back with the answers that were shown with it.
serve(track.setTrackData, ({ id, ptr_member_id, ptr_title, ptr_detail, ptr_loop_image, prt_form_id }, context) =>
  entries.save({ id, ptr_member_id, ptr_title, ptr_detail, ptr_loop_image, prt_form_id }, context))

serve(track.delTrack, (payload, { db }) => {
  for (const id of ids(payload)) {
    const { prt_form_id } = findRecord(db, 'track', id) ?? refuse('记录不存在或已被删除')
    // An entry without a form gives 0 here. The kind is checked for the form alone, as findRecord
    // has just looked up the entry by its kind.
    db.sql.run`DELETE FROM records WHERE id = ${id} OR (kind = 'filledForm' AND id = ${Number(prt_form_id) || 0})`
  }
})

// The cast lets a member's id match whether the entry holds it as a number or as text.
whenErased((member, { sql }) => void sql.run`DELETE FROM records WHERE kind = 'track' AND CAST(data ->> 'ptr_member_id' AS INTEGER) = ${member}`)
