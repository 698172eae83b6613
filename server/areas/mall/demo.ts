/*
 * Fills the demo shop with both malls: settings for each store, freight templates and deliverers,
 * then for each offer an entry, its adverts and its prices by level and size. Offers are tied to
 * articles by name, so a name in `offers` has to be among the wares. What `shared` returns links
 * the records, which is why templates come before entries and entries before adverts. The orders
 * in the malls come from `orderSoFar`, which picks from these entries.
 */
import type { Goods } from '#store/goodsManage.ts'
import { malls, type MallGoods, type MallName, type PriceKind } from '#store/mall.ts'
import type { Shape } from '../../kit/drawings.ts'
import type { Demo } from '../demo.ts'
import { goodsWith } from '../goods/goods.ts'
import { orderSoFar } from './demoOrders.ts'

type Price = Partial<Record<PriceKind, number>>
interface Offer extends Partial<MallGoods> {
  /** What all levels pay, unless that of the gold card has a price of its own. */
  each?: Price
  /**
   * Replaces `each` as a whole and not price by price, so points that stay the same have to be
   * repeated here, like the 200 of 手剥山核桃.
   */
  gold?: Price
}

/** What each mall offers, by the article's name. */
const offers: Record<MallName, Record<string, Offer>> = {
  jfmall: {
    茉莉花茶: { jg_tag: '1', jg_one_limit_number: 2, each: { member: 0, point: 680 }, gold: { member: 0, point: 600 } },
    手剥山核桃: { each: { member: 20, point: 200 }, gold: { member: 18, point: 200 } },
    九制话梅: { each: { member: 0, point: 220 } },
    桂花糕: { jg_tag: '3', each: { member: 0, point: 80 } },
    武夷岩茶: { jg_tag: '2', jg_total_limit_number: 50, each: { member: 28, point: 500, saving: 50 }, gold: { member: 18, point: 500, saving: 50 } },
    明前龙井: { each: { member: 60, point: 900 } },
    海盐小麻花: { jg_status: '2', each: { member: 0, point: 180 } },
  },
  wxmall: {
    明前龙井: { jg_tag: '1', gold: { member: 150 } },
    武夷岩茶: { jg_tag: '3', gold: { member: 118 } },
    白牡丹: { each: { member: 128 }, gold: { member: 118 } },
    茉莉花茶: { jg_tag: '2', jg_fake_sell_number: 120, each: { member: 62 } },
    手剥山核桃: { each: { member: 42, point: 50 } },
    蛋黄酥: { jg_one_limit_number: 12, gold: { member: 8 } },
    玫瑰鲜花饼: {},
    九制话梅: { jg_status: '2', each: { member: 20 } },
  },
}

/**
 * An advert goes to each mall that offers its goods. The points mall has no 蛋黄酥, so it gets the
 * first and the third, with 1 and 3 as their `ja_sort`.
 */
const adverts: [title: string, goods: string, shape: Shape, tile: string, colour: string][] = [
  ['新茶上市，满99元包邮', '明前龙井', 'tin', '#88a96b', '#4f7a38'],
  ['下午茶点心礼盒', '蛋黄酥', 'cake', '#cf8a3f', '#f0b864'],
  ['会员积分兑好礼', '茉莉花茶', 'cup', '#a8c3b0', '#5f8f73'],
]

const contact = {
  js_name: '山月茶点铺', js_contact_person: '林晚', js_contact_phone: '19900001818', js_address: '杭州市西湖区山月路18号',
  js_evaluation_rules: '收货后15天内可以评价，评价后不能修改。', js_service_description: '下单后24小时内发货，到店自取请出示取货码。',
  js_description: '<p>现泡鲜茶、手作糕点。</p>',
}

export const mall: Demo = {
  open({ db, shared, ownTo, stores, picture, wares, levels }) {
    const js_logo = picture('cup', '#3f6f5f', '#d9a441')
    for (const store of stores) {
      ownTo(store, 'jfmallSettings', { ...contact, js_logo, js_is_share: 0 })
      ownTo(store, 'wxmallSettings', { ...contact, js_logo, js_hot_tags: ['龙井', '伴手礼', '糕点'] })
    }

    // All three templates are created, but only the first is kept, for the entries of `wxmall` to
    // refer to.
    const [post] = ['全国包邮', '偏远地区10元', '满99元包邮'].map((wft_name) => shared('freightTemplate', { wft_name }))
    for (const dm_name of ['马师傅', '小罗', '丁叔']) shared('deliverer', { dm_name })

    for (const name of Object.keys(malls) as MallName[]) {
      // The order in `offers` becomes the order in the mall, as `index` + 1 is stored as
      // `jg_sort`.
      for (const [index, [ware, { each, gold, ...entry }]] of Object.entries(offers[name]).entries()) {
        // One ware for each size of the article. The first one leads to the article and is the
        // base for the member prices of the others.
        const sizes = wares.filter((size) => size.name === ware)
        const goods = goodsWith(db, sizes[0]!.goods)!
        const { goo_cover_image = '', goo_description = '' } = JSON.parse(goods.data) as Partial<Goods>
        // Amounts of the article are divided by 100 for the entry. `entry` is spread last so that
        // what an offer sets itself, such as `jg_status: '2'`, wins over these defaults.
        const entryId = shared(`${name}Goods`, {
          goods_id: goods.id, jg_name: ware, jg_sort: index + 1, jg_status: '1', jg_tag: '4', jg_price: goods.price / 100, jg_list_price: goods.list_price / 100,
          jg_fake_sell_number: 0, jg_total_limit_number: 0, jg_one_limit_number: 0, jg_if_free_haul: '2', jg_description: goo_description, jg_content: '',
          jg_cover_image: goo_cover_image, jg_loop_image: goo_cover_image ? [goo_cover_image] : [],
          jg_is_member_price: 1, jg_is_point_price: each?.point ? 1 : 2, jg_is_save_price: each?.saving ? 1 : 2,
          ...(name === 'wxmall' && { freightGoods: { fgb_template_id: post! } }),
          ...entry,
        })
        for (const [position, [ja_title, about, ...drawing]] of adverts.entries()) {
          if (about !== ware) continue
          shared(`${name}Advert`, {
            ja_title, ja_sort: position + 1, ja_status: '1', ja_type: '1', ja_url: '', goods_id: entryId, ja_cover_image: String(picture(...drawing)),
            ...(name === 'wxmall' && { ja_position: String(position + 1) }),
          })
        }
        // Levels are told apart by their place in the list: the third one is that of the gold
        // card. An offer with neither `gold` nor `each` gets no price rows.
        for (const [rank, level] of levels.entries()) {
          for (const [kind, price] of Object.entries(rank === 2 ? gold ?? each ?? {} : each ?? {})) {
            for (const size of sizes) {
              // Only the member price grows with the size; points and saving are the same for all
              // sizes. With 60 for the first size, one that sells at 1.9 times its price costs 114
              // after rounding and is stored as 11400, while 900 points are stored as 90000 for
              // both.
              db.sql.run`INSERT INTO mall_prices (mall, goods, specification, level, kind, price) VALUES (${name}, ${goods.id}, ${size.specification}, ${level}, ${kind}, ${100 * (kind === 'member' ? Math.round(price * size.price / sizes[0]!.price) : price)})`
            }
          }
        }
      }
    }
  },

  history: orderSoFar,
}
