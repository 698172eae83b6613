/*
 * Checks over the served calls which articles are refused, how their use protects types and tags,
 * and what becomes of an article without its author. All tests share one shop and its database,
 * and the last one deletes the staff member whom the others credit, so it has to stay last.
 */
import { expect, test } from 'vitest'
import * as pattern from '#store/pattern.ts'
import { openTestShop } from '../../testShop.ts'

const { server: { db }, call } = await openTestShop()

const { data: { typeList = [], tagList = [], userData = [] } } = await call(pattern.getTagList, undefined)
/**
 * A valid article to start from. Each refused case spoils one field of it, so the message can come
 * from that field alone.
 */
const made = { ppa_title: '秋天的茶席', ppa_type_id: typeList[0]!.id, ppa_reward_user_id: userData[0]!.id, selectedTagData: [], bindGoodsData: [] }
const newest = async () => (await call(pattern.getArticleListData, {})).data.list[0]!

test.each([
  ['请选择分类', { ppa_type_id: '' }],
  ['分类不存在或已被删除', { ppa_type_id: tagList[0]!.id }],
  ['标签不存在或已被删除', { selectedTagData: [typeList[0]!.id] }],
  ['员工不存在', { ppa_reward_user_id: 1 }],
])('%s: no article can be made of that', async (message, wrong) => {
  expect((await call(pattern.setData, { ...made, ...wrong })).message).toBe(message)
})

test('types and tags stay what they are while articles use them', async () => {
  await call(pattern.setTagData, { ppt_name: '茶席', ppt_type: 'tag', ppt_sort: '3' })
  const tag = (await call(pattern.getTagData, { text: '茶席' })).data.list[0]!
  await call(pattern.setData, { ...made, selectedTagData: [tag.id] })
  const article = await newest()
  expect(article.tag).toMatchObject([{ pat_tag_id: tag.id, tag: { ppt_name: '茶席' } }])

  expect((await call(pattern.setTagData, { id: tag.id, ppt_type: 'type' })).message).toBe('已有文章使用该标签，不能改变属性')
  expect((await call(pattern.delAllTag, [typeList[0]!.id])).message).toBe('已有文章使用该分类，不能删除')
  expect((await call(pattern.delAllTag, [tag.id])).code).not.toBe(200)
  // Once the article is gone nothing uses the tag, so the same deletion that was refused above now
  // succeeds.
  await call(pattern.delArticle, { id: article.id })
  expect((await call(pattern.delAllTag, [tag.id])).code).toBe(200)
})

test('an article whose author was deleted names nobody', async () => {
  await call(pattern.setData, made)
  db.sql.run`DELETE FROM records WHERE id = ${Number(made.ppa_reward_user_id)}`
  const { id } = await newest()
  expect((await call(pattern.getItemData, id)).data.ppa_reward_user_id).toBe('')
})
