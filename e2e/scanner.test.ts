/*
 * Sends codes of goods and cards as fast keystrokes while the keyboard is in all sorts of places,
 * and checks that they reach the cart, the member or the search without leaving digits behind. The
 * pace of the keys tells a code from typing: 5 milliseconds apart is a scanner, 60 is a hand.
 * `testKeys` in the page holds the clock and the pause between keys, so a journey that lowers the
 * pause itself has to put it back.
 */
import { expect } from 'vitest'
import { cardReader } from '#store/components.ts'
import { journey, type App } from './app.ts'
import { press } from './screen.ts'
import { readCard, scan } from './till.ts'

/**
 * Reads the value once without waiting. Where it changes only after a while, the callers poll it.
 */
const valueOf = (app: App, label: string | RegExp) => app.field(label).inputValue()

journey('a code never ends up in a price, a quantity, an amount or a note', async (app) => {
  await app.open('/service/consume')
  await app.see('会员读卡')
  // The code begins while the question for a card is closing.
  await app.page.evaluate(async () => {
    testKeys.pause = 5
    const press = (key: string) => document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
    document.querySelector<HTMLElement>('[aria-label=关闭]')!.click()
    // The two halves make 6910000080, the code of 绿豆糕. The first is sent while the dialog is still
    // there, the second once it is gone, all within one call so that no round trip delays the
    // keys.
    for (const key of '69100') press(key)
    while (document.querySelector('.q-dialog')) await new Promise(requestAnimationFrame)
    for (const key of [...'00080', 'Enter']) press(key)
    testKeys.pause = 100
  })
  await app.row('绿豆糕').tap('删除')
  await app.gone('绿豆糕')
  expect(await valueOf(app, '商品条形码')).toBe('')
  // A wireless scanner halts in the midst of a code.
  await app.typeEvery(5, '69100')
  // A halt of 920 in the middle must not split the code: both halves together still have to find
  // 桂花糕.
  await app.page.evaluate(() => Object.assign(testKeys, { now: testKeys.now - 920, pause: 5 }))
  await app.page.keyboard.type('00070\n')
  const cake = app.row('桂花糕')
  // With the keyboard in the price or the quantity, the code has to add the other cake and leave
  // this field alone. That is checked by the ¥8 after the loop.
  for (const label of ['商品单价 ¥', '数量']) {
    await press(cake.field(label))
    await scan(app, '6910000080')
    await app.row('绿豆糕').see('¥6')
    await app.row('绿豆糕').tap('删除')
    await app.gone('绿豆糕')
  }
  await cake.see('¥8')
  // The Enter of a wireless scanner comes late.
  await press(cake.field('数量'))
  await app.typeEvery(5, '6910000080')
  // The digits have arrived, but the Enter that ends the code is 600 late. The digits must not
  // stay in the quantity meanwhile.
  await app.page.evaluate(() => Object.assign(testKeys, { now: testKeys.now - 600 }))
  await app.page.keyboard.press('Enter')
  await app.row('绿豆糕').tap('删除')
  await app.gone('绿豆糕')
  await cake.see('¥8')

  await app.tap('挂单')
  await app.page.getByRole('dialog').getByRole('textbox').fill('忘带钱包')
  await scan(app, '6910000080')
  expect(await app.page.getByRole('dialog').getByRole('textbox').inputValue()).toBe('忘带钱包')
  await app.tap('取消')

  await app.tap('结账')
  await app.tap('现金支付')
  await press(app.field('实收现金'))
  await scan(app, '6910000080')
  expect(await valueOf(app, '实收现金')).toBe('')
  await app.tap('取消')
  await app.tap('关闭')
  // Neither the scan over the note nor the one over the cash has put another article into the
  // cart.
  await app.see('共 1 件')

  await app.open('/service/quickconsume')
  await readCard(app, '10001')
  await app.type('消费金额', '25')
  // The second card replaces the member but keeps the 25 that was typed before.
  await scan(app, '10002')
  await app.see('陆一鸣')
  expect(await valueOf(app, '消费金额')).toBe('25')
  // Typed by hand, however fast, it is an amount.
  await app.type('消费金额', '')
  await app.typeEvery(60, '10001\n')
  expect(await valueOf(app, '消费金额')).toBe('10001')
  await app.see('陆一鸣')

  // Also one that waits for the card before it, while the keyboard has been led to the amount.
  await app.open('/service/deductmoney')
  await readCard(app, '10001')
  const read = Promise.withResolvers<void>()
  // Holds the answer for 10002, so that 10003 is scanned while that card is still being read and
  // the amount has the keyboard. The last card has to win.
  app.server.next(cardReader, { after: read.promise })
  await scan(app, '10002')
  await app.field('扣除金额').focus()
  await scan(app, '10003')
  read.resolve()
  await app.see('顾南枝')
  expect(await valueOf(app, '扣除金额')).toBe('')

  await app.open('/youka/oilconsume')
  await app.tap('关闭')
  await app.tap('1号枪')
  await app.typeEvery(60, '120')
  await scan(app, '10001')
  await app.see('沈清禾')
  expect(await valueOf(app, '机显金额')).toBe('120')
  // What is typed for her is another amount.
  await app.page.keyboard.type('180')
  // After a card the next digits begin a new amount, so this is 180 and not 120180.
  await expect.poll(() => valueOf(app, '机显金额')).toBe('180')
  await scan(app, '10002')
  await app.see('陆一鸣')
  // Backspace corrects the amount that is there, even right after a card: 180 becomes 18.
  await app.page.keyboard.press('Backspace')
  await expect.poll(() => valueOf(app, '机显金额')).toBe('18')
  // Nor is it cut in two by a card that is still being read: the keys on the screen don't wait for it.
  const member = Promise.withResolvers<void>()
  app.server.next(cardReader, { after: member.promise })
  await scan(app, '10003')
  await app.tap('2')
  member.resolve()
  await app.see('顾南枝')
  // The 2 tapped during the reading has already begun the new amount, so the 0 joins it to make 20
  // once the card is read.
  await app.tap('0')
  await expect.poll(() => valueOf(app, '机显金额')).toBe('20')
  // Nor by a code that is no card.
  await scan(app, '99887766')
  await app.see('未找到该会员，请核对卡号或手机号')
  await app.tap('0')
  await expect.poll(() => valueOf(app, '机显金额')).toBe('200')
})

journey('a code answers no question and searches only what is in front', async (app) => {
  const { page } = app
  await app.open('/member/list')
  const search = /姓名/
  await app.type(search, '沈')
  await page.getByLabel('每页条数').selectOption('50')
  // The keyboard stands on a selection, where typed digits could pick another entry. The 50 has to
  // survive the scan.
  await page.getByLabel('每页条数').focus()
  await scan(app, '10002')
  await app.see('共 1 条')
  await app.tap('清空')
  expect(await page.getByLabel('每页条数').inputValue()).toBe('50')
  await press(app.field(search))
  await scan(app, '10003')
  await app.gone('陆一鸣')
  expect(await valueOf(app, search)).toBe('10003')

  await app.open('/member/tag/index')
  await app.row('爱喝乌龙').act('删除')
  await app.see(/确定删除/)
  await scan(app, '10002')
  // Tab moves the keyboard to another place in the question, so the Enter of the second code would
  // press something else than that of the first. Neither may delete the tag or close the question.
  await page.keyboard.press('Tab')
  await scan(app, '10002')
  await app.see(/确定删除/)
  await app.see('没有读取')
  await app.skip(3000)
  await app.tap('取消')
  await app.see('爱喝乌龙')

  await app.open('/service/consume')
  await app.tap('关闭')
  await app.tap('选择商品')
  await scan(app, '6910000070')
  await app.see('共 1 条')
  await app.row('桂花糕').control('选择').check()
  // The second code replaces the search for the first, yet the cake ticked before must stay
  // chosen: both are in the cart at the end.
  await scan(app, '6910000080')
  await app.row('绿豆糕').control('选择').check()
  await app.tap('确认并关闭')
  await app.row('桂花糕').see('¥8')
  await app.see('共 2 件')
})
