/*
 * Follows one stored item from the card reader to its last withdrawal, while a second signed-in
 * client changes the same record through the API. Held, refused and dropped answers are set on the
 * server before the action that meets them. The quantities and the number of entries at the end
 * show that nothing was booked twice.
 */
import { expect } from 'vitest'
import { cardReader } from '#store/components.ts'
import * as hyjc from '#store/hyjc.ts'
import { signIn } from '../server/testing.ts'
import { journey } from './app.ts'
import { readCard, scan } from './till.ts'

journey('stores a bottle and hands out part of it while a colleague does the same', async (app) => {
  const { server } = app
  const call = await signIn(server)
  await app.open('/plugins/hyjc/index')
  await app.tap('添加')
  await readCard(app, '10003')
  await app.ledTo('物品名称')
  await app.type('物品名称', '桂花米酒 一箱')
  await app.choose('请选择分类', '酒水')
  await app.type('存入数量', '6')
  await app.type('备注', '二楼酒柜')
  // It was the next guest's, whose card is still being read.
  const read = Promise.withResolvers<void>()
  server.next(cardReader, { after: read.promise })
  await scan(app, '10002')
  // She types on where she was.
  await app.ledTo('备注')
  // Tapped before the second card is known, so saving has to wait for it; otherwise the item would
  // go to 10003, whose card was read first.
  await app.tap('确定')
  await app.see('正在读卡')
  await app.field('备注').focus()
  server.next(hyjc.setRecordData, 'refuse')
  read.resolve()
  await app.see('操作失败，请稍后再试')
  await app.ledTo('备注')
  await app.tap('确定')
  await app.see('新增寄存记录成功')

  await app.row('桂花米酒 一箱').tap('存取')
  await app.see('陆一鸣 10002')
  const goods = (await call(hyjc.getRecordListData, { goodsName: '一箱' })).data.list[0]!
  // 6 less 4 leaves 2, so the 3 asked for on the page are refused.
  await call(hyjc.setDetailData, { datailData: [{ id: goods.id, outQuantity: 4 }] })
  await app.type('操作数量', '3')
  await app.type('备注', '朋友聚会')
  await app.tap('取出')
  await app.tap('确定')
  await app.see('【桂花米酒 一箱】数量不足，现在剩余2')
  await app.see('剩余数量 2')

  // She hears nothing of what she put in, and that doesn't pass for what she takes out, nor is that done twice.
  await app.type('操作数量', '1')
  // Two answers in a row are lost, hence the message, but the piece was added once all the same: 2
  // + 1 = 3.
  for (const _ of [1, 2]) server.next(hyjc.setDetailData, 'drop')
  await app.tap('存入')
  await app.tap('确定')
  await app.see(/没有收到服务器的回答/)
  await app.see('剩余数量 3')
  await app.type('备注', '带走一瓶')
  server.next(hyjc.setDetailData, 'drop')
  await app.tap('取出')
  await app.tap('确定')
  await app.see('寄存记录详情')
  await app.row('带走一瓶').see('-1')
  await app.row('朋友聚会').see('+1')
  await app.see('剩余数量 2')
  // The colleague's 4, one in and one out make three entries, and 6 - 4 + 1 - 1 leaves the 2 seen
  // above.
  expect((await call(hyjc.getDetailListData, { recordId: goods.id })).data.page.totalCount).toBe(3)
  expect(server.check()).toEqual([])
})
