/*
 * Drives the article pages from end to end: a type is created, an article is filed under it, saved
 * after one refusal, corrected and deleted. The steps share their records, so order matters:
 * deleting the type is tried while the article still uses it.
 */
import { expect } from 'vitest'
import * as pattern from '#store/pattern.ts'
import { journey } from './app.ts'

journey('a stylist files an article under a new type, corrects it and deletes both', async (app) => {
  const { server } = app
  await app.open('/all-apply')
  await app.tap('文章分类')
  await app.tap('添加')
  await app.type('名称', '秋冬款式')
  await app.tap('分类')
  await app.tap('保存')
  await app.see('新增成功')
  await app.row('秋冬款式').see('分类')

  await app.open('/meiye/pattern/article')
  await app.tap('添加')
  await app.tap('保存')
  await app.see('请选择发布员工')
  await app.type('标题', '围炉煮茶')
  await app.choose('选择分类', '秋冬款式')
  await app.choose('选择发布员工', '何芸')
  await app.tap('手作')
  await app.tap('入门')
  server.next(pattern.setData, 'refuse')
  await app.tap('保存')
  await app.see('操作失败，请稍后再试')
  await app.tap('保存')
  await app.see('新增文章成功')

  await app.tap(/围炉煮茶/)
  await expect.poll(() => app.control('入门').isChecked()).toBe(true)
  await app.type('标题', '围炉煮茶的三个步骤')
  // 手作 was tapped once when the article was new, so this second tap takes it off and 入门 is what
  // the row must still show.
  await app.tap('手作')
  await app.tap('保存')
  await app.see('修改文章成功')
  const article = app.row('围炉煮茶的三个步骤')
  await article.see('入门')

  await app.open('/meiye/pattern/tag')
  await app.row('秋冬款式').act('删除')
  await app.tap('确定')
  await app.see('已有文章使用该分类，不能删除')
  await app.open('/meiye/pattern/article')
  await article.act('删除')
  await app.tap('确定')
  await app.see('成功删除文章!')
})
