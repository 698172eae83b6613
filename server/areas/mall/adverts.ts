/*
 * Serves the adverts of both malls from one definition of their records. For each mall it builds a
 * set of records with defaults, a required title and a check on the goods, then binds the mall's
 * four calls to it. The kind of record is derived from the mall's name, so adverts and the goods
 * they point to stay within one mall.
 */
import { malls, type MallAdvert, type MallName } from '#store/mall.ts'
import { plainRecords } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import { byIndex, text } from '../../kit/input.ts'
import { findRecord } from '../../kit/records.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    jfmallAdvert: MallAdvert & { changed?: number }
    wxmallAdvert: MallAdvert & { changed?: number }
  }
}

const advertsOf = (mall: MallName) => plainRecords({
  kind: `${mall}Advert` as const,
  order: 'ja_sort',
  pictures: { ja_cover_image: 'coverImage' },
  blank: { ja_sort: 0, ja_status: '1', ja_type: '1', ja_url: '', ja_cover_image: '', goods_id: 0 },
  needs: { ja_title: '广告标题不能为空' },
  numbers: ['ja_sort'],
  // One whose goods have left the mall can still be switched off.
  wrong: ({ ja_status, ja_type, ja_url, goods_id }, { db }) => Number(ja_status) === 1
    && (Number(ja_type) === 2 ? !text(ja_url) && '广告链接不能为空' : !findRecord(db, `${mall}Goods`, goods_id) && '请选择商品'),
  // The goods are looked up on each showing, so `goods` is undefined once the entry is gone. An
  // advert without `changed` shows when it was created.
  show: ({ goods_id, changed, created_at }, { db }) => {
    const { id, jg_name } = findRecord(db, `${mall}Goods`, goods_id) ?? {}
    return { goods: id ? { id, jg_name: jg_name! } : undefined, updated_at: changed ?? created_at }
  },
})

for (const mall of ['jfmall', 'wxmall'] as const) {
  const { adverts } = malls[mall]
  const own = advertsOf(mall)
  serve(adverts.getData, (query, context) => own.page(byIndex(query), { text: ['ja_title'], status: 'ja_status', position: 'ja_position' }, context))
  serve(adverts.getItem, own.read)
  // `goods` was joined in by `show` and must not be stored with the advert. `changed` comes after
  // the spread, so a time sent by the client cannot replace it.
  serve(adverts.setData, ({ goods: _, ...sent }, context) => void own.save({ ...sent, changed: context.now }, context))
  serve(adverts.delData, own.remove)
}
