import type { MemberLevel } from '#store/memberLevel.ts'
import type { Shape } from '../kit/drawings.ts'

// The wares of a shop for tea and pastry with a tea room.

export interface Ware {
  name: string
  type: string
  unit: string
  price: number
  cost: number
  shape: Shape
  colours: [tile: string, colour: string]
  /** Sold in sizes, each with its price. */
  sizes?: [name: string, price: number][]
  /** How often it is bought, compared with the others. */
  popular: number
  initials: string
}

const wares = (type: string, unit: string, shape: Shape, rows: [string, string, number, number, number, [string, string], [string, number][]?][]): Ware[] =>
  rows.map(([name, initials, price, cost, popular, colours, sizes]) => ({ name, type, unit, shape, initials, price, cost, popular, colours, sizes }))

const cups = (price: number): [string, number][] => [['中杯', price], ['大杯', price + 4]]

export const goods: Ware[] = [
  ...wares('鲜茶饮', '杯', 'cup', [
    ['桂花乌龙', 'GHWL', 16, 5.2, 9, ['#d9a441', '#c47f17'], cups(16)],
    ['茉莉绿茶', 'MLLC', 12, 3.6, 7, ['#8fb573', '#5d8f45'], cups(12)],
    ['柠檬红茶', 'NMHC', 14, 4.1, 8, ['#d98a4b', '#a8501c'], cups(14)],
    ['红豆奶茶', 'HDNC', 15, 4.8, 8, ['#b98a72', '#7f4f3a'], cups(15)],
    ['燕麦抹茶拿铁', 'YMMCNT', 20, 7.4, 6, ['#a5c07a', '#6b9440'], cups(20)],
    ['杨梅冰茶', 'YMBC', 18, 6.3, 5, ['#c25f72', '#94304a'], cups(18)],
  ]),
  ...wares('糕点', '个', 'cake', [
    ['桂花糕', 'GHG', 8, 2.4, 8, ['#e3b85c', '#f4dd9a']],
    ['绿豆糕', 'LDG', 6, 1.8, 7, ['#8fae62', '#c7d99a']],
    ['蛋黄酥', 'DHS', 9, 3.1, 9, ['#cf8a3f', '#f0b864']],
    ['玫瑰鲜花饼', 'MGXHB', 7, 2.2, 6, ['#cc7a86', '#efb3ba']],
    ['核桃酥', 'HTS', 5, 1.4, 5, ['#a9805a', '#d8b48c']],
    ['抹茶千层', 'MCQC', 26, 9.5, 4, ['#7fa05a', '#b9d28f']],
  ]),
  ...wares('茶叶', '罐', 'tin', [
    ['明前龙井', 'MQLJ', 168, 92, 1.5, ['#88a96b', '#4f7a38'], [['50克', 168], ['100克', 318]]],
    ['武夷岩茶', 'WYYC', 128, 66, 1.2, ['#8c6a52', '#5c3d29']],
    ['白牡丹', 'BMD', 138, 71, 1, ['#b7bfa2', '#7f8a62']],
    ['茉莉花茶', 'MLHC', 68, 31, 1.8, ['#a8c3b0', '#5f8f73']],
  ]),
  ...wares('零食', '罐', 'jar', [
    ['手剥山核桃', 'SBSHT', 48, 26, 2, ['#a98363', '#7d5636']],
    ['九制话梅', 'JZHM', 22, 9, 3, ['#a15a63', '#7c3540']],
    ['海盐小麻花', 'HYXMH', 18, 7, 3, ['#d3a25e', '#b07a30']],
  ]),
]

export const services: Ware[] = [
  ...wares('茶室服务', '次', 'lotus', [
    ['茶艺体验课', 'CYTYK', 88, 20, 1, ['#7d9c93', '#4a6b61']],
    ['肩颈舒缓', 'JJSH', 98, 30, 1.4, ['#9a8fb5', '#6b5f8d']],
    ['手工点心课', 'SGDXK', 128, 45, 0.6, ['#d08f78', '#a8604a']],
    ['现泡清茶', 'XPQC', 12, 3, 2, ['#a9b98a', '#6f8450']],
  ]),
  ...wares('茶室计时', '分钟', 'house', [
    ['小包间', 'XBJ', 0.8, 0, 1, ['#8aa0b8', '#5b7590']],
    ['临窗雅座', 'LCYZ', 0.5, 0, 1, ['#9fb0a0', '#6c816e']],
  ]),
]

/** Sold together at one price. */
export const packages: { name: string; initials: string; price: number; parts: [name: string, size: string, number: number][] }[] = [
  { name: '双人下午茶', initials: 'SRXWC', price: 58, parts: [['桂花乌龙', '中杯', 2], ['桂花糕', '', 2], ['蛋黄酥', '', 2]] },
  { name: '明前茶礼', initials: 'MQCL', price: 218, parts: [['明前龙井', '50克', 1], ['手剥山核桃', '', 1], ['玫瑰鲜花饼', '', 4]] },
]

/** What members pay, by their level: a percentage for a type of goods, or a price for each size. */
export const memberDiscounts: Record<string, Record<string, number>> = { 糕点: { 银卡会员: 95, 茶友年卡: 88 } }
export const memberPrices: Record<string, Record<string, number[]>> = { 明前龙井: { 金卡会员: [150, 288], 茶友年卡: [146, 278] } }

export const levels: (Partial<MemberLevel> & { colour: string; mcl_level_name: string })[] = [
  { colour: '#7d9c93', mcl_level_name: '普通会员', mcl_default: 1, mcl_type: 'default', mcl_grow_rate: 0, mcl_sort: 0, mcl_explanation: '消费积分，生日当天赠饮一杯' },
  { colour: '#8f9aa5', mcl_level_name: '银卡会员', mcl_type: 'default', mcl_grow_rate: 500, mcl_sort: 1, mcl_gift_point: 100, mcl_explanation: '糕点九五折，积分可抵现' },
  { colour: '#c99a2e', mcl_level_name: '金卡会员', mcl_type: 'default', mcl_grow_rate: 2000, mcl_sort: 2, mcl_gift_point: 200, mcl_gift_money: 20, mcl_explanation: '全场九折，优先预订包间' },
  { colour: '#3f6f5f', mcl_level_name: '茶友年卡', mcl_type: 'pay', mcl_card_price: 199, mcl_time_type: '3', mcl_start_time: 1, mcl_end_time: '1', mcl_sort: 3, mcl_explanation: '全场八八折，每月赠茶饮一杯' },
]

export const tags = [
  ['常客', '每周到店两次以上'], ['爱喝乌龙', '推荐新到的乌龙茶'], ['企业客户', '可开票，节前联系礼盒'], ['送货上门', '住在附近，可以代送'], ['少糖', '默认三分糖'], ['带孩子', '需要儿童座椅'],
]

export const staff: Record<number, [name: string, position: string][]> = {
  1: [['周敏', '收银员'], ['陈嘉禾', '茶艺师'], ['吴晓峰', '茶艺师'], ['何芸', '点心师']],
  2: [['郑一帆', '收银员'], ['许念', '茶艺师'], ['孙浩', '点心师']],
}
