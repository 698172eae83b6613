/*
 * Follows partners of three types, from an application or a new entry to their share of a sale.
 * Between the steps answers are dropped or calls refused, so each journey also proves that trying
 * again neither doubles nor loses anything. The results are read from the pages and, for filled-in
 * forms, from the records table. In the first journey the order matters: the member has to be
 * bound before she buys, or the purchase would earn the partner nothing.
 */
import { expect } from 'vitest'
import * as formfield from '#store/formfield.ts'
import * as partner from '#store/partner.ts'
import { signIn } from '../server/testing.ts'
import { journey } from './app.ts'
import { press } from './screen.ts'
import { payCash, readCard, scan } from './till.ts'

journey('admits an applicant, links a member to her and pays her a part of what that member spends', async (app) => {
  const { page, server } = app
  await app.open('/plugins/partner/member/wait')
  await app.row('陆一鸣').tap('更多')
  await app.row('陆一鸣').see('社区团购团长')
  await app.row('陆一鸣').see('朋友圈、社群')
  // The answer is lost; then it is tried again.
  server.next(partner.setMemberData, 'drop')
  await app.row('陆一鸣').tap('通过')
  await app.tap('确定')
  // Nothing is tapped again after the lost answer, so the page itself has to repeat the call, and
  // the repetition must count as success.
  await app.see('已通过申请')
  await app.gone('陆一鸣')

  const choose = async (name: string) => {
    await app.tap('绑定会员')
    await app.type('可搜索：昵称，姓名，手机号，卡号', name)
    await page.keyboard.press('Enter')
    await press(page.getByRole('dialog').getByText(name))
  }
  const bind = async (name: string) => {
    await choose(name)
    await app.tap('确定')
  }
  await app.open('/plugins/partner/member/index')
  await press(page.getByText('陆一鸣'))
  await app.see('暂无分红信息')
  await app.tap('会员')
  await bind('陆一鸣')
  // 陆一鸣 is a member as well as a partner, and may not earn from his own spending.
  await app.see('不能绑定合伙人本人')
  await bind('沈清禾')
  await app.see('绑定会员成功！')
  await app.see('会员 1位')

  await app.open('/service/consume')
  await readCard(app, '10001')
  await scan(app, '6910000131')
  await app.row('明前龙井').see('¥150')
  await payCash(app, '150')
  await app.see('是否打印小票?')
  await app.tap('否')

  await app.open('/plugins/partner/order')
  await app.row('陆一鸣').see('¥4.5')
  // The level's share is 3%, and 150 × 0.03 = 4.5. Nothing has been withdrawn yet, so the same
  // ¥4.5 appears below both as earnings and as money that can be withdrawn.
  await app.row('陆一鸣').see('¥150 × 3%')
  await app.open('/plugins/partner/member/index')
  await press(page.getByText('陆一鸣'))
  await app.row('沈清禾').see('¥4.5')
  expect(await page.locator('.figure-cards').innerText()).toMatch(/可提现金额\n¥4.5\n分红收益\n¥4.5/)
  await app.tap('会员')
  await app.row('沈清禾').see('消费 ¥150')
  // The refusal comes as soon as the member is chosen, so this uses choose and not bind, which
  // would go on to tap 确定.
  await choose('沈清禾')
  await app.see('该会员已绑定合伙人【陆一鸣】')
  expect(server.check()).toEqual([])
})

journey('takes on a shareholder whose answers are kept once, however often saving fails', async (app) => {
  const { page, server } = app
  await app.open('/plugins/partner/level/addLevel')
  // What is wrong here is asked for no longer.
  await app.type('单次消费满金额', '一百')
  await app.tap('股东')
  await app.type('等级名称', '天使股东')
  await app.type('股金', '10000')
  await app.type('分红比率', '100.5')
  await app.tap('保存')
  // 100.5 is more than the whole and is refused, while two decimals as in 1.25 are accepted.
  await app.see('请输入正确的分红比列')
  await app.type('分红比率', '1.25')
  await app.tap('保存')
  await app.row('天使股东').see('1.25%')

  await app.open('/plugins/partner/member/partnerList')
  await app.tap('添加')
  const choose = async (name: string) => {
    await app.tap('选择会员')
    await app.type('可搜索：昵称，姓名，手机号，卡号', name)
    await page.keyboard.press('Enter')
    await press(page.getByRole('dialog').getByText(name).last())
    // The name reaches the field some time after the tap; going on earlier could save the form
    // without a member.
    await expect.poll(() => app.field('绑定会员').inputValue()).toBe(name)
  }
  await choose('沈清禾')
  await app.choose('选择合伙人级别', '天使股东')
  await app.type('从事行业', '茶叶')
  await app.type('有效期至', '2020-01-01')
  await app.tap('保存')
  await app.see('有效期应大于当前时间，请重新选择！')
  await app.type('有效期至', '2099-12-31')
  // Her answers are stored, and nobody hears of it.
  for (const _ of [1, 2]) server.next(formfield.createForm, 'drop')
  await app.tap('保存')
  await app.see('请再试一次，不会重复')
  await app.type('从事行业', '茶叶批发')
  server.next(partner.setMemberData, 'refuse')
  await app.tap('保存')
  await app.see('操作失败，请稍后再试')
  // The wait begins before the tap and is awaited after it; begun later, it could miss a quick
  // request.
  const sent = page.waitForRequest(/partner\/v1\/member\/create/)
  await app.tap('保存')
  expect((await sent).postDataJSON()).toMatchObject({ ppi_type: 'partner', ppi_status: 1 })
  await app.row('沈清禾').see('到期 2099-12-31')
  await app.row('沈清禾').tap('更多')
  await app.row('沈清禾').see('茶叶批发')
  // The answers were sent several times, the last time with a changed job. One record with the
  // latest job shows that each new sending replaced the stored answers and didn't add to them.
  expect(server.db.sql.all`SELECT data -> 'answers' ->> 'job' job FROM records WHERE kind = 'filledForm' AND data ->> 'member' = 1`).toEqual([{ job: '茶叶批发' }])

  // Her data can't be saved before it was read.
  server.next(partner.getMemberItem, 'refuse')
  await app.row('沈清禾').tap('修改')
  await app.see('重新读取')
  expect(await app.control('保存').isDisabled()).toBe(true)

  // Somebody else was tapped by mistake.
  await app.tap('重新读取')
  // The first round binds the wrong member, and the second unbinds her and returns to the right
  // one.
  for (const name of ['顾南枝', '沈清禾']) {
    await app.tap('解绑')
    await choose(name)
  }
}, { width: 1280, height: 800 })

journey('keeps what a colleague fills in for a partner who is open', async (app) => {
  const colleague = await signIn(app.server)
  await app.open('/plugins/partner/member/staffList')
  await app.row('周敏').act('修改')
  await app.type('员工合伙人手机号', '16600000000')
  await app.see('从事行业')

  const [{ id }] = (await colleague(partner.getMember, { name: '周敏', type: 'staff' })).data.list as [partner.PartnerRow]
  const { data: filled } = await colleague(formfield.createForm, { name: 'partner_apply', fieldTemplateData: { job: '茶艺师' } })
  // The form is attached while the other page still holds the partner as he was before. Saving
  // there must send the new phone number without wiping out this form's id.
  await colleague(partner.setMemberData, { id, ppi_form_id: filled.id })
  await app.tap('保存')
  await app.see('修改员工合伙人成功！')
  await app.row('周敏').see('16600000000')
  await app.row('周敏').see('茶艺师')
})
