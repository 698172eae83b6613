/*
 * Serves the partner settings as a single record through `serveSingle`, which gets the store
 * calls, the blank values, the picture fields and a check of what is sent.
 */
import * as partner from '#store/partner.ts'
import { serveSingle } from '../../http/plainRecords.ts'
import { findRecord } from '../../kit/records.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    partnerSettings: partner.PartnerSettings
  }
}

serveSingle({
  kind: 'partnerSettings',
  read: partner.getData, save: partner.setConfigData,
  blank: { ppc_form_id: '', ppc_is_apply: '-1', ppc_is_check: '-1', ppc_is_bind: '-1', ppc_cover_image: '', ppc_poster: '' },
  pictures: { ppc_cover_image: 'coverImage', ppc_poster: 'posterImage' },
  // An id that converts to 0 counts as no form, so only other ids are looked up.
  wrong: ({ ppc_form_id, ppc_is_apply, ppc_is_check, ppc_is_bind }, { db }) =>
    [ppc_is_apply, ppc_is_check, ppc_is_bind].some((chosen) => !['-1', '1'].includes(String(chosen))) ? '请选择开启或关闭'
    : Number(ppc_form_id) !== 0 && !findRecord(db, 'form', ppc_form_id) && '表单不存在或已被删除',
})
