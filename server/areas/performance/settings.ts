/*
 * Keeps the reward settings as a single record and serves them with the scenes to choose from. The
 * code that rewards paid bills reads the length of a period through `settingsFor`.
 */
import * as reward from '#store/reward.ts'
import { earningScenes } from '../../checkout/scenes.ts'
import { serveSingle } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import { text } from '../../kit/input.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    rewardSettings: reward.RewardSettings
  }
}

export const settingsFor = serveSingle({
  kind: 'rewardSettings',
  blank: { mrc_status: '0', mrc_open_serve: [], mrc_timing_convert: '' },
  lists: ['mrc_open_serve'],
  save: reward.setItemData,
  // The length may stay blank; otherwise it is a whole number up to 999999. '30' passes, while
  // '0', '030' and '1.5' are refused.
  wrong: ({ mrc_status, mrc_open_serve, mrc_timing_convert }) =>
    !['0', '1'].includes(text(mrc_status)) ? '请选择开启或关闭'
    : mrc_open_serve.some((scene) => !earningScenes().some(({ value }) => value === scene)) ? '没有这种业务'
    : !/^([1-9]\d{0,5})?$/.test(text(mrc_timing_convert)) && '时间段请填写大于0的整数分钟',
})

serve(reward.getItemData, (_, context) => ({
  info: settingsFor.saved(context),
  serviceData: earningScenes().map(({ value, name: lable }) => ({ value, lable })),
}))
