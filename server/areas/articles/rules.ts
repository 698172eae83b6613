/*
 * Keeps a salon's articles and the labels they are filed under, where one kind of record holds
 * both types and tags and ppt_type tells them apart. Saving an article checks that its labels
 * exist and have the right ppt_type. In return, a label in use can neither change its ppt_type nor
 * be deleted. Showing an article relies on this, as it looks its tags up without expecting a gap.
 */
import type { Id } from '#store/operation.ts'
import * as pattern from '#store/pattern.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import type { Database } from '../../kit/database.ts'
import { findRecord, recordsOf, selectRecords } from '../../kit/records.ts'

// What a salon publishes: pictures with a text, filed under one type, marked with tags and credited to a staff member.

declare module '../../kit/records.ts' {
  interface Kinds {
    articleTag: pattern.ArticleTag
    article: pattern.Article & { selectedTagData: Id[]; bindGoodsData: Id[] }
  }
}

/** What the articles of all stores use a record for. */
function useOf(db: Database, id: unknown) {
  // Ids may come as numbers or as strings, so 7 and '7' must count as the same.
  const isIt = (other: unknown) => String(other) === String(id)
  const articles = selectRecords(db, 'article', [])
  // Use as a type is looked for first, and tags are searched only if there is none. Undefined
  // means that the label is free.
  return articles.some(({ ppa_type_id }) => isIt(ppa_type_id)) ? 'type' : articles.some(({ selectedTagData }) => selectedTagData.some(isIt)) ? 'tag' : undefined
}

const tags = servePlain({
  kind: 'articleTag', order: 'ppt_sort',
  list: pattern.getTagData, read: pattern.getTagItem, save: pattern.setTagData, remove: pattern.delAllTag,
  filters: { text: ['ppt_name'], ppt_type: 'ppt_type' },
  blank: { ppt_type: '', ppt_sort: '0' },
  needs: { ppt_name: '请输入名称' },
  numbers: ['ppt_sort'],
  wrong({ id, ppt_type }, { db }) {
    const use = useOf(db, id)
    // A label in use may still get another name or place. Only a differing ppt_type is refused,
    // such as 'type' for a label that articles carry as a tag.
    return use && use !== ppt_type && `已有文章使用该${pattern.tagTypeItem[use]}，不能改变属性`
  },
  kept({ id }, { db }) {
    const use = useOf(db, id)
    return use !== undefined && `已有文章使用该${pattern.tagTypeItem[use]}，不能删除`
  },
})

/**
 * Only deletion is served from here. Reading, listing and saving are registered below, as the list
 * changes a field and saving picks out the stored ones.
 */
const articles = servePlain({
  kind: 'article', ownByStore: true,
  remove: pattern.delArticle,
  blank: { ppa_content: '', ppa_loop_image: [], selectedTagData: [], bindGoodsData: [] },
  lists: ['ppa_loop_image', 'selectedTagData', 'bindGoodsData'],
  needs: { ppa_title: '请输入标题', ppa_type_id: '请选择分类', ppa_reward_user_id: '请选择发布员工' },
  pictures: { ppa_loop_image: 'loopImage' },
  // The first failure gives the message, and a label of the wrong ppt_type is answered like a
  // deleted one. An article without tags passes. The author must belong to the store that saves.
  wrong: ({ ppa_type_id, selectedTagData, ppa_reward_user_id }, { db, store }) =>
    findRecord(db, 'articleTag', ppa_type_id)?.ppt_type !== 'type' ? '分类不存在或已被删除'
      : selectedTagData.some((id) => findRecord(db, 'articleTag', id)?.ppt_type !== 'tag') ? '标签不存在或已被删除'
        : !findRecord(db, 'staff', ppa_reward_user_id, store) && '员工不存在',
  show({ selectedTagData, bindGoodsData, ppa_reward_user_id }, { db }) {
    const user = findRecord(db, 'staff', ppa_reward_user_id)
    // The author may be missing, since nothing here keeps staff from being deleted. Tags are taken
    // as present, because kept refuses to delete those in use.
    return {
      // Whoever has been deleted can't be credited any more.
      ppa_reward_user_id: user?.id ?? '', user: user && { id: user.id, pru_name: user.pru_name },
      tag: selectedTagData.map((id) => ({ pat_tag_id: Number(id), tag: findRecord(db, 'articleTag', id)! })),
      goods: bindGoodsData.map((id) => ({ pat_tag_id: Number(id) })),
    }
  },
})

serve(pattern.getItemData, articles.read)

serve(pattern.getArticleListData, (query, context) => {
  const { list, page } = articles.page(query, { ppa_title: ['ppa_title'] }, context)
  // In the list, ppa_loop_image holds the resolved pictures instead of the stored ids.
  return { list: list.map((article) => ({ ...article, ppa_loop_image: article.loopImage! })), page }
})

// An article comes back with what was shown with it.
serve(pattern.setData, ({ id, ppa_title, ppa_type_id, ppa_reward_user_id, ppa_content, ppa_loop_image, selectedTagData, bindGoodsData }, context) =>
  articles.save({ id, ppa_title, ppa_type_id, ppa_reward_user_id, ppa_content, ppa_loop_image, selectedTagData, bindGoodsData }, context))

serve(pattern.getTagList, (_, context) => {
  const { db, store } = context
  const all = tags.all({}, {}, context)
  // A label whose ppt_type is still blank appears in neither list. Staff are limited to the
  // current store and to pru_status '1'.
  return {
    typeList: all.filter(({ ppt_type }) => ppt_type === 'type'),
    tagList: all.filter(({ ppt_type }) => ppt_type === 'tag'),
    allGoodsData: db.sql.all`SELECT id, name goo_name FROM goods WHERE status = 1 AND kind = 2 ORDER BY sort, id DESC` as unknown as pattern.ArticleOptions['allGoodsData'],
    userData: recordsOf(db, 'staff', store, { pru_status: '1' }).map(({ id, pru_name }) => ({ id, pru_name })),
  }
})
