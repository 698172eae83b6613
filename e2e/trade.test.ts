/*
 * Works the trading pages by scanner, keyboard and taps, and compares what they show with the rows
 * in the database. Stock and document counts are read beforehand where a later check needs the
 * difference. server.next settles how the next call of one store function is answered: late,
 * refused, or carried out with its answer lost. It has to be set before the key or tap that sends
 * the request. The steps of a journey build on each other, so an amount changed early changes the
 * sums expected further down.
 */
import { expect } from 'vitest'
import * as erpDepot from '#store/erpDepot.ts'
import * as erpIn from '#store/erpIn.ts'
import * as erpPayment from '#store/erpPayment.ts'
import * as erpSales from '#store/erpSales.ts'
import { journey, type App } from './app.ts'
import { press } from './screen.ts'
import { scan } from './till.ts'

/**
 * Quantities are stored in hundredths: 250 in the table is 2.5 pieces. Goods without a stock row
 * sum to null, which coalesce turns into 0, so a difference can be taken even before the first
 * delivery.
 */
const stockOf = ({ server }: App, name: string, depot: string) => Number(server.db.sql.get`SELECT coalesce(sum(quantity), 0) / 100.0 pieces FROM stock
  WHERE store = 1 AND goods = (SELECT id FROM goods WHERE name = ${name}) AND depot = (SELECT id FROM records WHERE kind = 'depot' AND store = 1 AND data ->> 'ed_name' = ${depot})`!.pieces)

/**
 * Newest first, so [0] is the document just made, and the length tells whether a request was
 * booked once or twice.
 */
const made = ({ server }: App, kind: string) => server.db.sql.all`SELECT due / 100.0 due, real / 100.0 paid, open / 100.0 owed FROM documents WHERE kind = ${kind} AND store = 1 ORDER BY id DESC`

const codes = { 桂花糕: '6910000070', 蛋黄酥: '6910000090' }

journey('books a delivery by scanner and keyboard alone, pays a part, and sends back what is broken', async (app) => {
  const { server, page: { keyboard } } = app
  // Read before anything is booked, as the checks below compare with these numbers.
  const [front, back] = [stockOf(app, '桂花糕', '店面'), stockOf(app, '蛋黄酥', '后仓')]
  const [purchases, returns] = [made(app, 'erpIn').length, made(app, 'erpOut').length]
  await app.open('/erp/in/add')
  await app.field('选择供货商').focus()
  await keyboard.press('Enter')
  await app.page.getByRole('option', { name: '老灶台糕点坊' }).waitFor()
  // The supplier's place among the options isn't assumed: the arrow is pressed until Quasar's
  // class marks him as the one Enter will choose.
  while (!await app.page.getByRole('option', { name: '老灶台糕点坊' }).evaluate((option) => option.matches('.q-manual-focusable--focused'))) await keyboard.press('ArrowDown')
  await keyboard.press('Enter')
  // How many there are is typed before the server has answered; the same goods come in two boxes.
  server.next(erpIn.addBufferData, { delay: 400 })
  await scan(app, codes.桂花糕)
  // No Enter follows the 8. The next scan has to end the number, and its digits must not be added
  // to it.
  await keyboard.type('8')
  await scan(app, codes.桂花糕)
  // The other hand holds the scanner.
  await app.typeEvery(5, `4\n${codes.蛋黄酥}\n`)
  await keyboard.type('5')
  // Both boxes come into one line: 8 + 4 = 12 pieces at 2.4 are 28.8.
  await app.row('桂花糕').see('¥28.8')
  await app.row('蛋黄酥').field('入库仓库').selectOption('后仓')
  await scan(app, codes.桂花糕)
  // A scan without a number adds one piece: 13 × 2.4 = 31.2.
  await app.row('桂花糕').see('¥31.2')
  await keyboard.press('Enter')
  await keyboard.press('Enter')
  await keyboard.type('200')
  await keyboard.press('Enter')
  // The whole delivery costs 13 × 2.4 + 5 × 3.1 = 46.7, so 200 is refused. The 20 typed next has
  // to replace it, not follow it.
  await app.see('输入数据不得大于46.7')
  await keyboard.type('20')
  await keyboard.press('Enter')
  await app.see('本次付款 ¥20')

  // The purchase is made, and nobody hears of it.
  server.next(erpIn.addInData, 'drop')
  await app.tap('确定')
  await app.see('购货成功')
  // 8 + 4 + 1 = 13 pieces and 5 pieces, in one document: the lost answer hasn't led to a second
  // purchase.
  expect([stockOf(app, '桂花糕', '店面') - front, stockOf(app, '蛋黄酥', '后仓') - back, made(app, 'erpIn').length - purchases]).toEqual([13, 5, 1])
  expect(made(app, 'erpIn')[0]).toEqual({ due: 46.7, paid: 20, owed: 26.7 })

  // Not every server says the code of a line, nor what was taken off.
  await app.page.route(/erp-out\/outdata/, async (route) => {
    // Passes on the real answer without these fields: JSON.parse drops a property at any depth
    // when the reviver returns undefined for it. The route also holds for the pages opened later
    // in this journey.
    const response = await route.fetch()
    const unsaid = /^(gii_discount|giid_discountAfter|giid_goods_code)/
    await route.fulfill({ response, json: JSON.parse(await response.text(), (name, value) => unsaid.test(name) ? undefined : value) })
  })
  await app.row(/老灶台糕点坊.*总入库数量：18/).act('退货')
  await app.row('桂花糕').see('折后单价：')
  await app.row('桂花糕').see('¥2.4')
  await scan(app, codes.桂花糕)
  // One more than the 13 that came in. It is refused only when she confirms, and the 3 typed then
  // replaces it: 3 × 2.4 = 7.2.
  await keyboard.type('14')
  // What is typed next is still for these goods.
  await keyboard.press('Enter')
  await app.row('桂花糕').ledTo('本次退货数')
  await app.tap('确认退货')
  await app.seeInWindow('不能大于入库数量')
  await keyboard.type('3')
  await app.see('本次退款金额：¥7.2')
  // Whoever is refused types on where she was.
  await keyboard.press('Enter')
  await keyboard.press('Enter')
  server.next(erpIn.editOutAdd, 'refuse')
  await app.tap('确定')
  await app.see('操作失败，请稍后再试')
  // The first Enter had led from 桂花糕 to this line, the second to the question. After the refusal
  // the keys have to be back here, not at the first line.
  await app.row('蛋黄酥').ledTo('本次退货数')
  server.next(erpIn.editOutAdd, 'drop')
  await app.row('桂花糕').field('本次退货数').focus()
  await keyboard.press('Enter')
  await keyboard.press('Enter')
  await app.tap('确定')
  await app.see('购货退货详情')
  // 13 − 3 = 10 are left. A return booked twice would leave 7.
  expect([stockOf(app, '桂花糕', '店面') - front, made(app, 'erpOut')[0]]).toEqual([10, { due: 7.2, paid: 0, owed: 7.2 }])
  await app.row('¥7.2').act('结清')
  await app.tap('确定')
  await app.row('¥7.2').see('已结清')

  // Where nobody remembers a request, what got no answer is not sent once more unseen.
  await app.keepNumbers(false)
  await app.open('/erp/in')
  await app.row(/老灶台糕点坊.*总入库数量：18/).act('退货')
  await app.row('蛋黄酥').type('本次退货数', '1')
  // The return of one piece is booked, but the page can't know. It says so instead of repeating
  // the request, and her own second attempt is refused because a newer return is found.
  server.next(erpIn.editOutAdd, 'drop')
  await app.tap('确认退货')
  await app.tap('确定')
  await app.see('可能已经成功')
  await app.tap('确认退货')
  await app.tap('确定')
  await app.row('蛋黄酥').see('已退数量：')
  await app.see('该单据已有新的退货，请核对后再提交')

  await app.open('/erp/payment/buyPay')
  await app.choose('选择供货商', '老灶台糕点坊')
  await app.tap('选择单据')
  await press(app.page.locator('.q-dialog').getByText(/^CG/).first())
  await app.tap('确认并关闭')
  await app.type('本次还款金额', '6.7')
  // However long she holds it, the first Enter pays nothing.
  for (let time = 0; time < 3; time++) await keyboard.down('Enter')
  // Playwright treats a further down of a held key as its repetition, so only this ends the first
  // press. The Enter after it is a new one, and that one pays.
  await keyboard.up('Enter')
  await app.ledTo('确认付款')
  server.next(erpPayment.setReceiptData, 'drop')
  await keyboard.press('Enter')
  await app.see('可能已经成功')
  await app.tap('确认付款')
  await app.see('欠款已变化，请核对后再提交')
  await app.see('已付金额：26.7')
  // The payment lowers only what is open, 26.7 − 6.7 = 20, and leaves paid at 20. Made twice, it
  // would leave 13.3.
  expect([made(app, 'erpOut').length - returns, made(app, 'erpIn')[0]]).toEqual([2, { due: 46.7, paid: 20, owed: 20 }])
  expect(server.check()).toEqual([])
}, { width: 1280, height: 800 })

journey('the number typed for unknown goods buys nothing else, and its Enter goes no further', async (app) => {
  const { server, page, page: { keyboard } } = app
  // The code equals the number typed below, so a 12 mistaken for a code would show up as 蛋黄酥 in
  // the list.
  server.db.sql.run`UPDATE goods SET code = '12' WHERE name = '蛋黄酥'`
  await app.open('/erp/in/add')
  await scan(app, codes.桂花糕)
  await keyboard.type('3')
  await keyboard.press('Enter')
  await app.row('桂花糕').see('¥7.2')
  // It was a wrong number, which is put right in the line.
  await app.row('桂花糕').type('入库数量', '2')
  await keyboard.press('Enter')
  await app.row('桂花糕').see('¥4.8')
  expect(await app.field('数量').inputValue()).toBe('2')
  for (const answer of [{ delay: 0 }, { delay: 400 }]) {
    server.next(erpIn.addBufferData, answer)
    await scan(app, '6999912345')
    await app.see('没有这个条码的商品，请先在商品列表添加')
    await keyboard.type('12')
    await keyboard.press('Enter')
    await app.see('没有输入')
    await keyboard.press('Enter')
    await app.ledTo('输入商品条码')
  }
  // Once she has read it, a short code is one again.
  await page.evaluate(() => (testKeys.now += 2000))
  await keyboard.type('12')
  await keyboard.press('Enter')
  await app.row('蛋黄酥').see('¥3.1')
  // Two lines, and 蛋黄酥 at the price of a single piece: neither round of the loop has added
  // anything.
  expect(await page.getByRole('listitem').count()).toBe(2)
  // A depot that isn't read yet is not a closed one.
  server.next(erpDepot.getAllData, { delay: 1000 })
  await page.reload()
  await app.row('蛋黄酥').see('¥3.1')
  // Read once and not polled, since it has to hold while the list of depots is still under way.
  expect(await app.row('蛋黄酥').field('入库仓库').textContent()).not.toContain('已停用的仓库')

  await app.open('/erp/change/edite')
  await app.choose('盘点仓库', '店面')
  await scan(app, codes.桂花糕)
  await app.row('桂花糕').see('未盘点')
  await keyboard.type('3')
  await keyboard.press('Enter')
  await scan(app, '6999912345')
  await app.see('没有这个条码的商品，请先在商品列表添加')
  // More Enters than she needs: none of them may open a dialog while the refused code is the last
  // thing scanned.
  for (let press = 0; press < 3; press++) await keyboard.press('Enter')
  await app.ledTo('输入商品条码')
  expect(await page.getByRole('dialog').count()).toBe(0)
}, { width: 1280, height: 800 })

journey('sells to a café on account, whatever happens meanwhile, and takes a part back', async (app) => {
  const { server, page: { keyboard } } = app
  const [front, before] = [stockOf(app, '桂花糕', '店面'), stockOf(app, '蛋黄酥', '店面')]
  await app.open('/erp/sales/salesUse')
  await scan(app, codes.桂花糕)
  // One more than the depot holds, whatever that is, so the refusal has to name exactly front.
  await keyboard.type(String(front + 1))
  await keyboard.press('Enter')
  await app.see(`店面桂花糕库存不足，只剩${front}`)
  await scan(app, codes.蛋黄酥)
  await keyboard.type('3')
  await keyboard.press('Enter')
  await app.row('蛋黄酥').see('3 ×')

  // Loaded anew it is still the same sale; opened anew it may be another customer's.
  await app.page.reload()
  await app.row('蛋黄酥').see('3 ×')
  expect(await app.page.getByText('清单中有上次未提交的销货').count()).toBe(0)
  await app.open('/erp/sales')
  server.next(erpSales.getBufferList, { delay: 400 })
  await app.tap('添加')
  await app.see('输入商品条码')
  // She scans before the page knows what is left.
  await scan(app, codes.蛋黄酥)
  await app.see('清单中有上次未提交的销货')
  // The stored list already held 3, so her early scan makes it 4 instead of beginning a new line.
  await app.row('蛋黄酥').see('4 ×')

  // Whoever deletes a line chooses the customer anew.
  await app.choose('选择客户', '半山民宿')
  await press(app.row('桂花糕').control(/桂花糕/))
  await app.row('桂花糕').type('折扣率 %', '90')
  await keyboard.press('Enter')
  // The refused number has left one piece in the line: 1 × 8 × 0.9 = 7.2.
  await app.row('桂花糕').see('¥7.2')
  await app.row('桂花糕').tap('删除')
  await app.tap('确定')
  await app.gone('桂花糕')
  await app.tap('确认销货')
  await app.seeInWindow('请选择客户')
  await app.choose('选择客户', '半山民宿')

  // A colleague agrees on another price meanwhile, on another device.
  server.db.sql.run`UPDATE cart_rows SET data = json_set(data, '$.price', 8.5) WHERE scene = 'erpSale'`
  await app.tap('确认销货')
  await app.see('清单已变化，请核对后再提交')
  // 4 × 8.5 = 34. The first attempt only brings the new price onto the page; she has to confirm
  // again.
  await app.row('蛋黄酥').see('¥34')

  await press(app.page.getByText('单据详情'))
  await app.type('本次付款 ¥', '4')
  await app.see('本次欠款：¥30')
  // With 4 paid, 34 − 4 = 30 would be owed. Emptied, the field means that nothing is paid and all
  // goes on account.
  await app.type('本次付款 ¥', '')
  await app.tap('确认销货')
  await app.see('本次欠款 ¥')
  server.next(erpSales.addInData, 'refuse')
  await app.tap('确定')
  await app.see('操作失败，请稍后再试')
  // The sale is made, and nobody hears of it.
  server.next(erpSales.addInData, 'drop')
  // Two lost answers are needed: after one, the page repeats the request by itself, and she would
  // not be asked to try again.
  server.next(erpSales.addInData, 'drop')
  await app.tap('确认销货')
  await app.tap('确定')
  await app.see('请再试一次，不会重复')
  await app.tap('确认销货')
  await app.tap('确定')
  await app.row(/半山民宿.*实付款：¥0总销货数量：4/).see(/^欠款 ¥/)
  const [{ due }] = made(app, 'erpSale') as [{ due: number }]
  // Nothing is paid, all is owed, and the stock has fallen by 4 only once, however often the sale
  // was sent.
  expect([made(app, 'erpSale')[0], before - stockOf(app, '蛋黄酥', '店面')]).toEqual([{ due, paid: 0, owed: due }, 4])

  await app.row('总销货数量：4').act('退货')
  await app.tap('未结清')
  await app.row('蛋黄酥').type('本次退货数', '1.5')
  // Somebody else is quicker.
  server.next(erpSales.setOutData, { code: 400, message: '该单据已有新的退货，请核对后再提交' })
  await app.tap('确认退货')
  // 1.5 × 8.5 = 12.75, reckoned with the colleague's price.
  await app.see('本次退款 ¥12.75，未结清')
  await app.tap('确定')
  await app.see('该单据已有新的退货')
  await app.tap('确认退货')
  await app.tap('确定')
  await app.row('退货总数量：1.5').see('未结清')
  // 4 − 1.5 = 2.5: the refused attempt has taken nothing back.
  expect(before - stockOf(app, '蛋黄酥', '店面')).toBe(2.5)
  expect(server.check()).toEqual([])
})
