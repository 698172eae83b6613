/*
 * Follows one coupon through a package and a member level that give it, to show that givers keep
 * its id rather than a copy, and that it can't be deleted while one of them still names it. Each
 * step builds on the one before.
 */
import { expect, test } from 'vitest'
import * as goodsTiming from '#store/goodsTiming.ts'
import * as memberLevel from '#store/memberLevel.ts'
import * as paidreg from '#store/paidreg.ts'
import * as qvCoupon from '#store/qvCoupon.ts'
import { openTestShop } from '../../testShop.ts'

const { call } = await openTestShop()

test('what a package or a level gives is read as it is now, and can be deleted only when nobody gives it any more', async () => {
  await call(qvCoupon.addData, { cou_title: '春茶券', cou_type: 2 })
  const coupon = (await call(qvCoupon.getList, { text: '春茶券' })).data.list[0]!
  const minutes = (await call(goodsTiming.getAllData, undefined)).data[0]!
  // The same minutes twice are two gifts: the list keeps duplicates, as the reply below shows.
  await call(paidreg.setData, { pp_name: '迎春开卡', couponData: [coupon], TimingData: [minutes, minutes] })
  const { id } = (await call(paidreg.getList, { name: '迎春开卡' })).data.list[0]!
  await call(qvCoupon.addData, { id: coupon.id, cou_title: '清明券' })
  // Sent without any gift lists, so giftIds leaves them undefined and they stay as they are.
  await call(paidreg.setData, { id, pp_status: '2' })
  expect((await call(paidreg.getItemData, { id })).data).toMatchObject({
    package: { pp_name: '迎春开卡', pp_status: '2' }, coupon: [{ cou_title: '清明券' }], count: [], timing: [{ id: minutes.id }, { id: minutes.id }],
  })

  const remove = async () => (await call(qvCoupon.delData, [coupon.id])).message
  expect(await remove()).toBe('【迎春开卡】赠送清明券，不能删除')
  const level = (await call(memberLevel.getAllData, undefined)).data[0]!
  await call(memberLevel.setData, { id: level.id, bindGiveCoupon: [coupon] })
  // An empty list, unlike one that isn't sent, clears the coupons. The level is then the giver
  // that the refusal names.
  await call(paidreg.setData, { id, couponData: [] })
  expect(await remove()).toBe(`【${level.mcl_level_name}】赠送清明券，不能删除`)
  await call(memberLevel.setData, { id: level.id, bindGiveCoupon: [] })
  await remove()
  expect((await call(qvCoupon.getList, { text: '清明券' })).data.list).toEqual([])
})
