/*
 * Covers the tags and the levels of members as lists that are searched, edited in place and
 * reloaded. Refused answers are put in at chosen points, and after each the page must say so, keep
 * what it had and let the user go on.
 */
import { expect } from 'vitest'
import * as memberLevel from '#store/memberLevel.ts'
import * as memberTag from '#store/memberTag.ts'
import { journey } from './app.ts'

journey('makes a tag, corrects it from a list that keeps its search, switches it off and deletes it', async (app) => {
  const { server } = app
  await app.open('/member')
  await app.tap('会员标签')
  await app.tap('添加')
  await app.tap('保存')
  await app.seeInWindow('标签名称是必填的')
  await app.type('名称', '爱喝普洱')
  server.next(memberTag.setData, 'refuse')
  await app.tap('保存')
  await app.see('操作失败，请稍后再试')
  await app.tap('保存')

  await app.type('标签名称', '普洱')
  await app.page.keyboard.press('Enter')
  await app.gone('送货上门')
  server.next(memberTag.getItemData, 'refuse')
  await app.row('爱喝普洱').act('修改')
  await app.see('操作失败，请稍后再试')
  // The tag could not be read. Saving the form now would overwrite it with blanks, so the button
  // stays disabled until the second reading succeeds.
  expect(await app.control('保存').isDisabled()).toBe(true)
  await app.tap('重新读取')
  await app.type('描述', '推荐新到的熟普')
  await app.tap('保存')

  const tag = app.row('推荐新到的熟普')
  // As it was left.
  await tag.tap('关闭')
  await tag.control('开启').waitFor()
  expect(await app.field('标签名称').inputValue()).toBe('普洱')
  await tag.act('删除')
  await app.see('确定删除【爱喝普洱】吗？')
  await app.tap('确定')
  // The tag was the only match for 普洱, so the list is empty because of the search and not because
  // no tags are left.
  await app.see('没有符合条件的记录')
  await app.tap('清除条件')
  await app.see('送货上门')
})

journey('a list that could not be loaded says so and keeps its rows', async (app) => {
  const { server } = app
  server.next(memberTag.getMembertagList, 'refuse')
  await app.open('/member/tag/index')
  await app.see('操作失败，请稍后再试')
  await app.tap('重新读取')
  await app.see('送货上门')
  // This time the rows are already on the screen, and a failed search must not take them away.
  server.next(memberTag.getMembertagList, 'refuse')
  await app.type('标签名称', '乌龙')
  await app.page.keyboard.press('Enter')
  await app.see('送货上门')
  await app.tap('重试')
  await app.gone('送货上门')
  await app.see('爱喝乌龙')
})

journey('a sort number that is none leaves the stored one', async (app) => {
  const { server } = app
  await app.open('/member/level/index')
  await app.tap('排序')
  const level = app.row('银卡会员')
  const stored = await level.field(/排序/).inputValue()
  server.next(memberLevel.setData, 'refuse')
  // -1 has to be turned down before it is sent. Otherwise it would use up the one refusal that is
  // set up for 5. After both, the field returns to the stored number.
  for (const [typed, notice] of [['-1', '请输入非负整数'], ['5', '操作失败，请稍后再试']] as const) {
    await level.type(/排序/, typed)
    await level.field(/排序/).press('Enter')
    await app.see(notice)
    await expect.poll(() => level.field(/排序/).inputValue()).toBe(stored)
  }
  // The sign is accepted and dropped: +5 is stored as 5.
  await level.type(/排序/, '+5')
  await level.field(/排序/).press('Enter')
  await app.see('修改排序成功')
  await expect.poll(() => level.field(/排序/).inputValue()).toBe('5')
})
