/*
 * Serves one settings record for each mall, to be read and saved through serveSingle. Both share
 * the blank fields, required texts and logo picture, and each call adds the fields that its own
 * mall has beyond these.
 */
import { malls, type MallSettings } from '#store/mall.ts'
import { serveSingle } from '../../http/plainRecords.ts'
import type { Stored } from '../../kit/records.ts'

/**
 * Adds both kinds to the record types, which is what lets Stored below know the fields of
 * wxmallSettings.
 */
declare module '../../kit/records.ts' {
  interface Kinds {
    jfmallSettings: MallSettings
    wxmallSettings: MallSettings
  }
}

const blank: MallSettings = {
  js_name: '', js_contact_person: '', js_contact_phone: '', js_address: '', js_evaluation_rules: '', js_service_description: '', js_description: '', js_logo: '',
}
/**
 * Each required field comes with the message for when it is missing. js_description and js_logo
 * aren't listed and may stay empty.
 */
const common = {
  needs: {
    js_name: '请输入商户名称', js_contact_person: '请输入联系人名称', js_contact_phone: '请输入联系电话', js_address: '请输入地址',
    js_evaluation_rules: '请输入评价规则', js_service_description: '请输入服务说明',
  },
  pictures: { js_logo: 'logoImage' },
} as const

serveSingle({ ...common, kind: 'jfmallSettings', read: malls.jfmall.settings.getItem, save: malls.jfmall.settings.setData, blank: { ...blank, js_is_share: 0 } })

serveSingle({
  ...common, kind: 'wxmallSettings', read: malls.wxmall.settings.getItem, save: malls.wxmall.settings.setData,
  blank: { ...blank, js_hot_tags: [], js_qw_wechat_corpId: '', js_qw_wechat_url: '', js_qw_wxapp_corpId: '', js_qw_wxapp_url: '' },
  lists: ['js_hot_tags'],
  // An array becomes text joined by commas, so the tags a and b are shown as 'a,b', and no tags as
  // an empty text.
  show: ({ js_hot_tags }: Stored<'wxmallSettings'>) => ({ js_hot_tags: String(js_hot_tags) }),
})
