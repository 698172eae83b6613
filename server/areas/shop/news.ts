/*
 * Hands the four operations for store news to `servePlain`, with the fields' defaults, the
 * required title and the picture field.
 */
import * as storenews from '#store/storenews.ts'
import { servePlain } from '../../http/plainRecords.ts'

/**
 * Adds the record type to `Kinds` by declaration merging.
 */
declare module '../../kit/records.ts' {
  interface Kinds {
    storeNews: storenews.StoreNews
  }
}

servePlain({
  kind: 'storeNews',
  list: storenews.getListData, read: storenews.getItem, save: storenews.setData, remove: storenews.delData,
  ownByStore: true,
  filters: { text: ['sn_title'] },
  blank: { sn_status: 1, sn_content: '', sn_picture: '' },
  needs: { sn_title: '公告标题不能为空' },
  pictures: { sn_picture: 'coverImage' },
})
