/*
 * Hands serveSingle what it needs for each scheme's settings: the client's two operations, blank
 * values, pictures and a check. The list of schemes drives it, and settingsOf gives the result by
 * a scheme's name.
 */
import type { DistributionSettings } from '#store/fxzx.ts'
import { serveSingle } from '../../http/plainRecords.ts'
import { text } from '../../kit/input.ts'
import { findRecord } from '../../kit/records.ts'
import { schemes, type Scheme } from './schemes.ts'

/**
 * Makes the names built below from a scheme known kinds of record, with the type of their data.
 */
declare module '../../kit/records.ts' {
  interface Kinds {
    fxzxSettings: DistributionSettings
    marketSettings: DistributionSettings
  }
}

const choices = { pfc_level: ['-1', '1', '2', '3'], pfc_is_check: ['-1', '1'], pfc_upgrade_method: ['1', '2'], pfc_in_buy_status: ['-1', '1'], pfc_settlement_mode: ['1', '2'] }

const serveSettings = ({ scheme, client }: typeof schemes[number]) => serveSingle({
  kind: `${scheme}Settings` as const,
  read: client.getConfigData, save: client.setConfigData,
  blank: {
    pfc_level: -1, pfc_one_name: '一级', pfc_two_name: '二级', pfc_three_name: '三级', pfc_form_id: '', pfc_is_check: -1, pfc_upgrade_method: 1,
    pfc_in_buy_status: -1, pfc_settlement_mode: 1, pfc_settlement_days: '', pfc_cover_image: '', pfc_poster: '',
  },
  pictures: { pfc_cover_image: 'coverImage', pfc_poster: 'posterImage' },
  // The first mistake found is the one told. Days matter only in settlement mode 2: 7 and 9999
  // pass, 0, 07 and 10000 don't. A form is looked up only when its id is above 0.
  wrong: (settings, { db }) =>
    Object.entries(choices).some(([field, values]) => !values.includes(text(settings[field as keyof typeof choices]))) ? '提交的内容不正确'
    : text(settings.pfc_settlement_mode) === '2' && !/^[1-9]\d{0,3}$/.test(text(settings.pfc_settlement_days)) ? '请输入大于0的整数'
    : Number(text(settings.pfc_form_id)) > 0 && !findRecord(db, 'form', settings.pfc_form_id) && '表单不存在或已被删除',
})

/** What a store has set for a scheme. */
export const settingsOf = Object.fromEntries(schemes.map((each) => [each.scheme, serveSettings(each)])) as Record<Scheme, ReturnType<typeof serveSettings>>
