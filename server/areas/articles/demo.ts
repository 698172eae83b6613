/*
 * Fills each store of the demonstration shop with the same few articles, each with a type, tags,
 * drawn pictures, an author and a service. Stores need their staff and services before this runs,
 * since both are looked up here.
 */
import type { Shape } from '../../kit/drawings.ts'
import { recordsOf } from '../../kit/records.ts'
import type { Demo } from '../demo.ts'

const articlesOfShop: { title: string; type: string; tags: string[]; shapes: Shape[]; service: string; text: string }[] = [
  { title: '一杯清茶的三次冲泡', type: '茶艺', tags: ['入门'], shapes: ['cup', 'tin'], service: '茶艺体验课', text: '<p>第一泡醒茶，第二泡闻香，第三泡才是滋味。</p><ul><li>水温 85℃</li><li>每泡 30 秒</li></ul>' },
  { title: '桂花糕的手作笔记', type: '点心', tags: ['手作', '当季'], shapes: ['cake'], service: '手工点心课', text: '<p>糯米粉过两遍筛，蒸之前再撒桂花。</p>' },
  { title: '久坐之后，给肩颈二十分钟', type: '养护', tags: [], shapes: ['lotus'], service: '肩颈舒缓', text: '<p>热敷之后再按，力道由轻到重。</p>' },
]

export const articles: Demo = {
  open({ db, named, ownTo, picture, services, stores }) {
    // A label is made as a tag unless the call says otherwise, as it does for types, which also
    // take the article's index as their place in the order.
    const tag = named('articleTag', (ppt_name) => ({ ppt_name, ppt_type: 'tag', ppt_sort: '0' }))
    for (const store of stores) {
      const staff = recordsOf(db, 'staff', store)
      for (const [index, { title, type, tags, shapes, service, text }] of articlesOfShop.entries()) {
        // Authors take turns: with two staff members the three articles go to the first, the
        // second and the first again. A service is found by its exact name, and one that isn't
        // found leaves the list empty.
        ownTo(store, 'article', {
          ppa_title: title, ppa_type_id: tag(type, { ppt_type: 'type', ppt_sort: String(index) }), ppa_reward_user_id: staff[index % staff.length]!.id, ppa_content: text,
          ppa_loop_image: shapes.map((shape) => picture(shape, '#a9b98a', '#6f8450')), selectedTagData: tags.map((name) => tag(name)),
          bindGoodsData: services.filter(({ name }) => name === service).map(({ goods }) => goods),
        })
      }
    }
  },
}
