/*
 * Defines the server calls for articles, for the tags and types that mark them, and for
 * favourites. getTagList brings the choices for an article, setData sends the article with its
 * tags and goods as plain ids, and getItemData reads it back with those links as objects. Nothing
 * is kept here between calls.
 */
import { ask, change, get, post, removeAll, removeOne, save, view, type Id, type Paged } from './operation.ts'
import type { Staff } from './reward.ts'
import type { Picture } from './upload.ts'

/**
 * Keyed by `ppt_type`. A key outside these two reads as undefined at run time, although the Record
 * type promises a string.
 */
export const tagTypeItem: Record<string, string> = { type: '分类', tag: '标签' }

/** A type that articles are filed under, or a tag that marks them. */
export interface ArticleTag {
  id: Id
  ppt_name: string
  /** One of `tagTypeItem`. */
  ppt_type: string
  /**
   * May come as text, so convert it before comparing: as strings "10" sorts before "9".
   */
  ppt_sort: number | string
  ppt_pid?: Id
  created_at?: number
}

export interface Article {
  id: Id
  ppa_title: string
  ppa_type_id: Id
  ppa_reward_user_id: Id
  user?: Pick<Staff, 'id' | 'pru_name'>
  ppa_content: string
  /**
   * Ids only, with the pictures beside them in `loopImage`. A ListedArticle has pictures under
   * this same key, so a list row does not fit setData as it stands.
   */
  ppa_loop_image: Id[]
  loopImage?: Picture[]
  tag?: { pat_tag_id: Id; tag: ArticleTag }[]
  /** Here `pat_tag_id` is the id of the goods. */
  goods?: { pat_tag_id: Id }[]
}

/** A list has the pictures in place of their ids. */
export type ListedArticle = Omit<Article, 'ppa_loop_image'> & { ppa_loop_image: Picture[] }

/** What there is to choose from; of what there is none, nothing may come. */
export interface ArticleOptions {
  tagList?: ArticleTag[]
  typeList?: ArticleTag[]
  allGoodsData?: { id: Id; goo_name: string }[]
  userData?: Pick<Staff, 'id' | 'pru_name'>[]
}

export const getListData = get('v3/pattern-article')
export const getArticleListData = get<{ page?: number; pSize?: number; ppa_title?: string }, Paged<ListedArticle>>('v3/pattern-article')
/**
 * Article fields may be left out, but the type demands both id lists, so pass an empty array where
 * nothing is chosen.
 */
export const setData = save<Partial<Article> & { selectedTagData: Id[]; bindGoodsData: Id[] }>('v3/pattern-article/')
export const getItemData = view<Article>('v3/pattern-article/mobile-view-article')
export const delAll = change('v3/pattern-article/alldel')
export const getTagArticleList = get('v3/pattern-article/tag-article')
export const getArticleList = ask('v3/pattern-article/lists')
export const getFavoriteList = ask('v3/pattern-article/favorite')
export const getTagData = get<{ ppt_type?: string; text?: string; page?: number; pSize?: number }, Paged<ArticleTag>>('v3/pattern-tag')
export const setTagData = save<Partial<ArticleTag>>('v3/pattern-tag/')
export const getTagItem = view<ArticleTag>('v3/pattern-tag/view')
export const delAllTag = removeAll('v3/pattern-tag/alldel')
/**
 * Takes no argument. Fall back to an empty array for each list before looping over it.
 */
export const getTagList = ask<void, ArticleOptions>('v3/pattern-tag/lists')
export const setFavoriteData = post('v3/pattern-article/create-favorite')
export const delFavorite = change('v3/pattern-article/del-favorite')
export const getUserItemData = get('v3/pattern-article/user-info')
export const getMemberFavoriteList = get('v3/pattern-article/favorite-list')
export const delArticle = removeOne('v3/pattern-article/alldel')
