/*
 * Walks through the goods catalogue as its keeper does, with types, units, tags and the articles
 * that need them. The journeys don't stop at a successful save: they provoke refusals and expect
 * the form, the selection or the row to be there still for another attempt.
 */
import { expect } from 'vitest'
import * as goodsTag from '#store/goodsTag.ts'
import * as goodsType from '#store/goodsType.ts'
import { journey } from './app.ts'
import { press } from './screen.ts'
import { scan } from './till.ts'

journey('sorts goods into types that go below others, and keeps one that has goods', async (app) => {
  await app.open('/goods-erp')
  await app.tap('商品分类')
  await app.tap('添加')
  // The list's search has the same name.
  await app.see('新增商品分类')
  await app.type('分类名称', '茶艺课')
  await press(app.field('上级分类'))
  await press(app.page.getByRole('treeitem').getByText('茶室服务'))
  // A type below another can't choose its own 属性. Further down, clearing the parent makes that
  // choice possible again.
  expect(await app.field('属性').isDisabled()).toBe(true)
  await app.tap('保存')
  await app.row('茶艺课').see('上级分类：茶室服务')

  await app.row('茶艺课').tap(/茶艺课/)
  await app.tap('清除')
  await app.choose('属性', '套餐商品')
  app.server.next(goodsType.setData, 'refuse')
  await app.tap('保存')
  await app.see('操作失败，请稍后再试')
  await app.tap('保存')
  await app.row('茶艺课').see('套')

  await app.row('糕点').act('删除')
  await app.tap('确定')
  await app.see(/糕点下还有商品【.+】，不能删除/)
  // The refused deletion must leave the row in the list with its actions.
  await app.row('糕点').control('修改').waitFor()
})

journey('counts goods in a big and a small unit', async (app) => {
  await app.open('/goods/unit/addUnit')
  await app.tap('多单位')
  await app.type('单位名称（大）', '箱')
  await app.type('比例', '1.255')
  await app.tap('保存')
  await app.seeInWindow('请填写名称')
  await app.see('比例为非负正数')
  await app.type('单位名称（小）', '瓶')
  await app.type('比例', '12')
  await app.see('换算比例：1箱 = 12瓶')
  await app.tap('保存')

  await app.row('箱').see('1箱=12瓶')
  await app.row('箱').tap(/箱/)
  await app.choose('属性', '服务商品')
  // Turning to 服务商品 ends the pair of units: the row that read 1箱=12瓶 now stands as a 基础单位.
  await app.tap('保存')
  await app.row('箱').see('基础单位')
})

journey('binds goods to a tag by scanning them', async (app) => {
  await app.open('/goods/tag/addgoodstag')
  await app.type('名称', '节日推荐')
  await app.type('快捷键', 'F2')
  await app.tap('保存')
  await app.row('节日推荐').tap(/节日推荐/)
  await app.see('暂无绑定商品')

  await app.tap('绑定商品')
  for (const [code, name] of [['6910000070', '桂花糕'], ['6910000080', '绿豆糕']] as const) {
    await scan(app, code)
    await app.see('共 1 条')
    // The second scan replaces the list, so the first mark has to outlast its row. It must also
    // outlast the refusal below, since the final count is 2.
    await app.row(name).control('选择').check()
  }
  app.server.next(goodsTag.setBindData, 'refuse')
  await app.tap('确认')
  await app.see('操作失败，请稍后再试')
  await app.tap('确认并关闭')
  await app.see('成功绑定2条商品')

  await scan(app, '6910000080')
  await app.gone('桂花糕')
  await app.row('绿豆糕').act('解绑')
  await app.tap('确定')
  // 桂花糕 is still bound, but the scanned code goes on filtering the list, so it is empty now.
  await app.see('没有符合条件的记录')

  // Somebody who may only edit.
  await app.page.evaluate(() => (localStorage.app_auth_data = JSON.stringify({ goodsTag: ['edit'] })))
  await app.tap('返回')
  await app.row('节日推荐').tap('更多')
  await app.row('节日推荐').control('修改').waitFor()
  expect([await app.control('添加').count(), await app.control('删除').count()]).toEqual([0, 0])
})

journey('leads from a new article to the units that it needs first, and back to what was typed', async (app) => {
  // Gives the unit records another kind, which hides them from the page without deleting them.
  app.server.db.sql.run`UPDATE records SET kind = 'gone' WHERE kind = 'goodsUnit'`
  await app.open('/goods/goodsInfo')
  await app.type('名称', '苏打水')
  // Waits for the file chooser together with the tap, because it may open before a later wait has
  // begun.
  const [chooser] = await Promise.all([app.page.waitForEvent('filechooser'), app.tap('添加图片')])
  await chooser.setFiles({ name: 'soda.png', mimeType: 'image/png', buffer: await app.page.screenshot() })
  await app.control('删除图片').waitFor()
  await app.tap('保存')
  await app.see('计量单位是必填项')
  await app.tap('没有实物商品的单位，请先到【计量单位】添加')
  await app.see('暂无计量单位')
  await app.tap('添加')
  await app.type('基本单位', '瓶')
  await app.tap('保存')
  await app.see('新增计量单位成功')
  await app.tap('返回')
  await app.choose('计量单位', '瓶')
  // Both the name and the picture must survive the way to the units and back.
  expect(await app.field('名称').inputValue()).toBe('苏打水')
  await app.control('删除图片').waitFor()
})
