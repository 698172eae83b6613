/*
 * Checks what the till remembers about a member: her bills, her balances and cards, and the log
 * kept after a sale. Sales are mostly made through the pages, while uses of cards are booked by
 * direct calls of a signed-in colleague, and the pages must then show both. Codes are checked by
 * reading them from a screenshot, as a scanner would. Reading another card on an open page is
 * expected to change the member in place.
 */
import { expect } from 'vitest'
import { readCodes } from '#components/media/testing.ts'
import * as deductCount from '#store/deductCount.ts'
import * as deductDuration from '#store/deductDuration.ts'
import * as invoice from '#store/invoice.ts'
import * as memberInfo from '#store/memberInfo.ts'
import * as track from '#store/track.ts'
import { signIn } from '../server/testing.ts'
import { journey, type App } from './app.ts'
import { press } from './screen.ts'
import { payCash, readCard, receipt, scan } from './till.ts'

async function openMember(app: App, card: string) {
  // The page opens without a member; the card read afterwards chooses her, so the order matters.
  await app.open('/service/memberinfo')
  await readCard(app, card)
}

/** Opens one of the member's pages, looks at it and comes back. */
async function lookAt(app: App, page: string, ...texts: (string | RegExp)[]) {
  // Begins and ends on the member's page, which lets several looks follow each other without
  // reading the card again.
  await app.tap(page)
  for (const text of texts) await app.see(text)
  await app.tap('返回')
}

journey('follows a sale from the member to her bill, whose number can be scanned', async (app) => {
  const { server, page } = app
  await app.open('/service/consume')
  await readCard(app, '10001')
  await scan(app, '6910000070')
  await app.row('桂花糕').see('¥8')
  await app.row('桂花糕').type('数量', '2')
  await payCash(app, '20')
  await receipt(app)
  // The newest bill is that of this sale only once it has been booked, which is why the receipt is
  // awaited first.
  const { code } = server.db.sql.get`SELECT code FROM bills ORDER BY id DESC`!

  await openMember(app, '10001')
  await app.tap('消费单据')
  await app.tap('根据条件筛选')
  await app.see('沈清禾')
  await app.choose('请选择收款类型', '储值支付')
  // The bill was paid in cash, so the filter for 储值支付 must hide it and the next choice must bring
  // it back.
  await app.gone(String(code))
  await app.choose('请选择收款类型', '现金支付')
  // Meant for the opening of the bill below; the list comes from another call and isn't touched by
  // it.
  server.next(invoice.getInvoiceView, 'refuse')
  await app.row(String(code)).see('¥16')
  await press(app.row(String(code)).root.getByRole('button'))
  await app.tap('重新读取')
  await app.see('桂花糕')
  // Two cakes at ¥8 make ¥16, and ¥20 in cash leaves ¥4 of change. Label and value are looked for
  // under the same parent, since ¥16 appears more than once.
  for (const [label, value] of [['应付金额', '¥16'], ['现金支付', '¥16'], ['现金找零', '¥4']]) {
    await page.getByText(label!, { exact: true }).locator('..').getByText(value!, { exact: true }).waitFor()
  }
  expect(await readCodes(await page.locator('section', { hasText: '单据条形码' }).screenshot())).toEqual([code])
  await app.tap('返回')
  await app.see(String(code))
  // The one condition chosen is still counted on the button after the way to the bill and back.
  await app.control('根据条件筛选').getByText('1').waitFor()
})

journey('keeps a record of what a member gets and uses', async (app) => {
  await app.open('/service/rechargemoney')
  await readCard(app, '10001')
  await app.tap('充值套餐')
  await app.row('充300送30').tap('¥300')
  await payCash(app, '300')
  await receipt(app)

  const call = await signIn(app.server)
  const mId = 1
  // Picks the card that allows two uses in its period; both are used up in the next call, right at
  // the limit.
  const uses = (await call(deductCount.getListData, { mId })).data.find(({ mrc_limitCount }) => mrc_limitCount === 2)!
  await call(deductCount.addinvoice, { mId, deductCountList: [{ ...uses, mrc_deductcount: 2 }] })
  const [minutes] = (await call(deductDuration.getListData, { mId })).data
  await call(deductDuration.addinvoice, { mId, deductTimeList: [{ ...minutes!, mtr_deduct_duration: 45 }] })

  await openMember(app, '10001')
  await lookAt(app, '储值记录', '+ 300', '+ 30')
  await lookAt(app, '积分记录', '+ 300')
  // Only the plus sign is checked, not how much the growth value rose.
  await lookAt(app, '成长值变更记录', '会员充值', /^\+ /)
  await lookAt(app, '会员次卡', '4/次', '使用限制为每月可使用2次')
  await lookAt(app, '充次记录', '茶艺体验课', '肩颈舒缓')
  await lookAt(app, '次卡消费记录', '2次', '茶艺体验课')
  // Of the 600 minutes that were added, 45 have been used, which leaves 555.
  await lookAt(app, '会员时卡', '555/分钟')
  await lookAt(app, '充时记录', '600分钟')
  await lookAt(app, '计时消费记录', '45分钟')
  await lookAt(app, '优惠券记录', '满30减5', '未使用')
  // The other member's card is scanned without opening the page again. She has the used and the
  // expired coupon that the first one lacks.
  await scan(app, '10003')
  await app.see('顾南枝')
  await lookAt(app, '优惠券记录', '已使用', '已过期')
})

journey('writes down what was done after a sale, corrects it and deletes it', async (app) => {
  const { server } = app
  const forms = () => server.db.sql.get`SELECT count(*) forms FROM records WHERE kind = 'filledForm'`!.forms
  // Other filled forms may be stored already, so the test compares with this count instead of with
  // 1.
  const before = Number(forms())
  await openMember(app, '10001')
  await app.tap('售后日志')
  await app.see('暂无售后日志')
  await app.tap('添加')
  // A page's own styles win over those of the framework's button.
  expect(await app.control('添加图片').boundingBox()).toMatchObject({ width: 80, height: 80 })
  await app.type('标题', '杯盖有裂纹')
  await app.type('添加内容', '换了新的一只')
  await app.tap('确定')
  await app.see('回访方式为必填项')
  await app.choose('回访方式', '电话')
  await app.tap('满意')
  server.next(track.setTrackData, 'refuse')
  await app.tap('确定')
  await app.see('操作失败，请稍后再试')
  // Changed after the refused save, to prove that the form stayed open with its text and that the
  // second attempt sends the newer choice.
  await app.choose('回访方式', '到店')
  await app.tap('确定')

  await app.row('杯盖有裂纹').tap('更多')
  await app.row('杯盖有裂纹').see('到店')
  // Two attempts, one form: the refused one has left nothing behind.
  expect(forms()).toBe(before + 1)
  await app.row('杯盖有裂纹').tap(/杯盖有裂纹/)
  expect(await app.field('回访方式').inputValue()).toBe('到店')
  await app.type('标题', '壶盖有裂纹')
  await app.tap('确定')
  server.next(memberInfo.delTrack, 'refuse')
  await app.row('壶盖有裂纹').act('删除')
  await app.tap('确定')
  await app.see('操作失败，请稍后再试')
  await app.row('壶盖有裂纹').act('删除')
  await app.tap('确定')
  await app.see('暂无售后日志')
})

journey('asks whose after-sale log is wanted when the menu opens it', async (app) => {
  await app.open('/all-apply')
  await app.tap('售后日志')
  await readCard(app, '10002')
  await app.see('暂无售后日志')
  await scan(app, '10003')
  await app.row('核桃酥受潮').tap(/核桃酥受潮/)
  // Polled, as the field may be there before the stored text has been filled in.
  await expect.poll(() => app.field('标题').inputValue()).toBe('核桃酥受潮')
  await app.page.goBack()
  await app.see('体验课回访')
  // The first step back closed the form. This one is expected to leave the log, so that the two
  // cards read there count as no steps of their own.
  await app.page.goBack()
  await app.see('会员寄存')
})

journey('shows the code with which customers sign up', async (app) => {
  await app.open('/member')
  await app.tap('开卡码')
  // The host differs from run to run, so only the end of the link is compared, but there must be
  // exactly one code.
  expect(await readCodes(await app.page.locator('section', { hasText: '扫描下方二维码' }).screenshot())).toEqual([expect.stringContaining('/m/onlystore/?id=1')])
})
