/*
 * Follows staff performance from a sale at the till to its settlement, and from a new position to
 * the employee who holds it. The first journey needs its order: the sale earns a reward, the
 * settlement collects it, and only then do the records show it as settled. The second concerns how
 * the date fields complete a picked day with a time. The last one ends by switching performance
 * off, after which the till may no longer ask for an employee.
 */
import { expect } from 'vitest'
import * as reward from '#store/reward.ts'
import { journey } from './app.ts'
import { press } from './screen.ts'
import { scan } from './till.ts'

journey('credits a cashier with the tea that she sold, and settles it once', async (app) => {
  const { page, server } = app
  await app.open('/service/consume')
  await app.tap('关闭')
  await scan(app, '6910000150')
  await app.row('白牡丹').see('¥138')
  await app.tap('结账')
  await app.choose('选择员工', '周敏')
  await app.tap('现金支付')
  await app.type('实收现金', '138')
  await app.tap('确认')
  await app.tap('结 账')
  await app.see('是否打印小票?')
  await app.tap('否')

  await app.open('/meiye/reward/label/labelRecord')
  // The label has earned ¥6 from this sale, which stays unsettled until a record is generated for
  // the period.
  await app.row('周敏').see('未结算：¥6')
  await press(page.getByText('周敏'))
  await app.row('白牡丹').see('¥138 × 1')

  await app.open('/meiye/reward/position')
  await app.row('收银员').tap('生成绩效')
  await app.tap('生成记录')
  await app.see('请选择开始和结束时间！')
  // The first answer is lost; then the same period is settled again.
  server.next(reward.setRecord, 'drop')
  // Both rounds settle the same period. The second has to report success too, though there is
  // nothing new to settle, and its last step merely reopens the dialog.
  for (const _ of ['once', 'again']) {
    await app.type('开始时间', '2020-01-01T00:00')
    await app.type('结束时间', '2099-12-31T23:59')
    await app.tap('生成记录')
    await app.tap('确定')
    await app.see('生成成功')
    await app.gone('生成绩效记录')
    await app.row('收银员').tap('生成绩效')
  }

  await app.open('/meiye/reward/record')
  await app.row('周敏').see('收银员')
  // The lost answer, its repetition and the second round together leave a single record.
  expect(await page.getByRole('listitem').filter({ hasText: '周敏' }).count()).toBe(1)
  await press(page.getByText('周敏'))
  await app.see('周敏绩效详情')
  await app.tap('消费绩效')
  // That is ¥2.76 more than the label's ¥6, and 2.76 is 2% of 138.
  await app.row('消费收银').see('¥8.76')
  await app.row('消费收银').see(/付 ¥138/)
  await app.see('共 1 条')
  expect(await page.locator('.figure-cards').innerText()).toContain('¥8.76')
  await app.open('/meiye/reward/label/labelRecord')
  await app.row('周敏').see('未结算：¥0')
  await app.row('周敏').see('已结算：¥6')
  expect(server.check()).toEqual([])
})

journey('counts a day that is picked from its beginning until its end, whatever the time is', async (app) => {
  const { page } = app
  await app.open('/meiye/reward/position')
  await app.row('收银员').tap('生成绩效')
  const pick = async (label: string, ...keys: string[]) => {
    const picker = page.getByLabel(`挑选${label}`)
    await press(picker)
    // Arrow keys move between days once the picker is open. Sent sooner, they would go to the
    // closed input.
    await expect.poll(() => picker.evaluate((input) => input.matches(':open'))).toBe(true)
    for (const key of [...keys, 'Enter']) await page.keyboard.press(key)
  }
  // The device's own picker begins with the present moment.
  await pick('开始时间', 'ArrowRight')
  // A start that is picked by day begins at midnight, and an end runs until 23:59, so the chosen
  // days count in full. Without this the present time of day would cut them short.
  await expect.poll(() => app.field('开始时间').inputValue()).toMatch(/ 00:00$/)
  await pick('结束时间', 'ArrowRight')
  await expect.poll(() => app.field('结束时间').inputValue()).toMatch(/ 23:59$/)
  // By keys one goes from one date to the next.
  await app.field('开始时间').focus()
  // One Tab has to lead straight to the next date, past the button that opens the picker.
  await page.keyboard.press('Tab')
  await app.ledTo('结束时间')
  await press(page.getByRole('dialog').getByRole('button', { name: '关闭' }))
  await app.gone('生成绩效记录')

  // A new coupon begins with the present moment. A time that was chosen stays.
  await app.open('/plugins/qvcoupon/manage/addCoupon')
  await pick('结束时间', 'ArrowRight')
  await expect.poll(() => app.field('结束时间').inputValue()).toMatch(/ 23:59$/)
  await app.type('结束时间', '2027-01-31 18:30')
  await pick('结束时间', 'ArrowLeft')
  // One day back from the 31st is the 30th, and 18:30 stays: a time that was typed must not turn
  // into 23:59.
  await expect.poll(() => app.field('结束时间').inputValue()).toBe('2027-01-30 18:30')

  // So does one that lies ahead.
  await app.open('/plugins/qvcoupon/index')
  await app.tap(/新春满100减20/)
  const picker = page.getByLabel('挑选结束时间')
  // Changing the year alone keeps day and time, so the expected value doesn't depend on when the
  // coupon ends. The picker separates date and time with a T, the field with a space.
  const later = (await picker.inputValue()).replace(/^\d+/, '2096')
  await press(picker)
  await picker.fill(later)
  await expect.poll(() => app.field('结束时间').inputValue()).toBe(later.replace('T', ' '))
})

journey('takes on a stylist with a label of her own, and offers her at the till as long as performance is on', async (app) => {
  const { page, server } = app
  await app.open('/meiye/reward/position')
  await app.tap('添加')
  await app.type('职位名称', '首席造型师')
  await app.type('开卡奖励', '8.5')
  // Just above the limit, and with no more than two decimals, so it is the range that refuses it.
  await app.type('消费分红百分比', '100.01')
  await app.tap('保存')
  await app.see('请输入0到100的百分比，最多两位小数')
  await app.type('消费分红百分比', '12.5')
  server.next(reward.setPositionData, 'refuse')
  await app.tap('保存')
  await app.see('操作失败，请稍后再试')
  await app.tap('保存')
  await app.row('首席造型师').see('12.5%')

  await app.open('/meiye/reward/userManage')
  await app.tap('添加')
  await app.type('员工名称', '阿依古丽')
  await app.type('员工电话', '12900001111')
  await app.tap('保存')
  await app.see('联系电话不正确')
  await app.type('员工电话', '13900001111')
  await app.choose('员工职位', '首席造型师')
  await app.tap('选择会员')
  await app.type('可搜索：昵称，姓名，手机号，卡号', '沈清禾')
  await page.keyboard.press('Enter')
  await press(page.getByText('沈清禾'))
  await app.tap('选择操作员')
  await press(page.getByText('demo'))
  await app.tap('保存')
  await app.row('阿依古丽').act('二维码')
  await page.getByRole('img', { name: '二维码' }).waitFor()
  await press(page.getByRole('dialog').getByRole('button', { name: '关闭' }))
  await app.row('阿依古丽').see('沈清禾')

  await app.open('/meiye/reward/label/labelSet')
  await app.tap('添加')
  await app.tap('绑定员工')
  await app.tap('选择员工')
  await press(page.getByText('阿依古丽'))
  await app.tap('确认并关闭')
  await app.tap('保存')
  // The mistake stands in the other part.
  await app.seeInWindow('请填写名称')
  await app.type('标签名称', '造型提成')
  await app.tap('抽成比例')
  // A label may pay more than 100%, unlike the share of a position above.
  await app.type('抽成比例', '150')
  await app.tap('保存')
  await app.row('造型提成').see('抽成比例 150%')
  await press(page.getByText('造型提成'))
  await app.tap('绑定员工')
  await app.see('阿依古丽')

  const offered = async () => {
    await app.open('/service/consume')
    await app.tap('关闭')
    await scan(app, '6910000080')
    await app.row('绿豆糕').see('¥6')
    await app.tap('结账')
    // The count below doesn't wait for anything. Without this line it could be taken before the
    // payment form is drawn, and 0 would prove nothing.
    await app.see('现金支付')
    return await app.field('选择员工').count()
  }
  expect(await offered()).toBe(1)
  await app.choose('选择员工', '阿依古丽')
  await app.open('/meiye/reward/Config')
  await app.tap('关闭')
  await app.tap('保存')
  await app.see('保存配置成功')
  // The same steps found the field before, so its absence now comes from the saved setting.
  expect(await offered()).toBe(0)
})
