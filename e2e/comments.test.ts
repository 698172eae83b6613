/*
 * Walks the owner through the comments in the browser: a rating item is added, the list is
 * narrowed to one employee and a comment hidden, and the chart then shows the new item.
 */
import * as comment from '#store/comment.ts'
import { journey } from './app.ts'
import { press } from './screen.ts'

journey('the owner says what members rate, hides a comment and sees how each item fares', async (app) => {
  const { server } = app
  await app.open('/all-apply')
  await app.tap('评价设置')
  await app.tap('新增评分项')
  await app.tap('确定')
  await app.seeInWindow('请输入评分内容')
  await app.type('评分内容', '等候时间')
  server.next(comment.setItemData, 'refuse')
  await app.tap('确定')
  await app.see('操作失败，请稍后再试')
  // The dialog has kept the text over the refusal, so a second tap is enough.
  await app.tap('确定')
  await app.see('保存配置成功')

  await app.open('/meiye/comment/record')
  await app.tap('根据条件筛选')
  await app.choose('员工', '周敏')
  await app.gone('何芸')
  const shown = app.page.getByRole('listitem').filter({ hasText: '展示' }).first()
  await press(shown.getByRole('button', { name: '更多' }))
  await press(shown.getByRole('button', { name: '隐藏' }))
  await app.see('修改状态成功')

  await app.open('/meiye/comment/chart')
  await app.tap('近一月')
  await app.see('等候时间')
  await app.page.getByRole('slider', { name: '评分统计' }).waitFor()
})
