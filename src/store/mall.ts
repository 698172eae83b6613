import type { Goods, Specification } from './goodsManage.ts'
import type { MemberCard } from './memberList.ts'
import { change, get, getAll, post, removeAll, save, view, type Id, type Operation, type Paged } from './operation.ts'
import { speaking } from './twins.ts'
import type { Picture } from './upload.ts'

// The points mall and the online mall keep the same records. Both speak as the points mall does here.

/** An article of the shop as a mall offers it: at most once in each. */
export interface MallGoods {
  id: Id
  goods_id: Id
  /** Null once the shop has it no longer. */
  goods?: Goods | null
  jg_name: string
  /** Where it is shown: 1 on top, 2 with what is going on, 3 with what is popular, 4 with the rest. */
  jg_tag: Id
  /** 1 on sale, 2 off sale. */
  jg_status: Id
  jg_sort: number | string
  jg_price: number | string
  jg_list_price: number | string
  jg_sell_number: number | string
  jg_fake_sell_number: number | string
  /** How many may be bought in all and by each member; 0 is no limit. */
  jg_total_limit_number: number | string
  jg_one_limit_number: number | string
  /** Of the online mall only; no page changes it. */
  jg_total_limit_number_oneuser?: number | string
  jg_if_free_haul: Id
  jg_description: string
  /** HTML. */
  jg_content: string
  jg_cover_image: Id
  jg_loop_image: Id[]
  /** Whether it has prices for members, in points and in stored value; all of them are charged together. */
  jg_is_member_price: Id
  jg_is_point_price: Id
  jg_is_save_price: Id
  coverImage?: Picture
  loopImage?: Picture[]
  /** Of the online mall only. */
  freightGoods?: FreightOfGoods | null
}

/** As one chooses it for an advert. */
export type OnSale = Pick<MallGoods, 'id' | 'jg_name' | 'jg_price'> & Partial<Pick<MallGoods, 'jg_total_limit_number' | 'jg_one_limit_number' | 'coverImage'>>

export interface FreightOfGoods {
  fgb_template_id: Id
}

export interface MallGoodsRow extends MallGoods {
  /** 1 when it is sold by specifications. */
  goo_size: Id
  gn_number?: number | string
  price: (LevelOfGoods | SpecificationOfGoods)[]
}

export interface LevelOfGoods {
  level: string
  jmp_price: number | string
}

export interface SpecificationOfGoods {
  speName: string
  gn_number?: number | string
  priceLevl: LevelOfGoods[]
}

/** The kinds of prices: the switch of the goods that turns one on, the field that carries it, and where a level's row keeps it. */
export const priceKinds = {
  member: { isOn: 'jg_is_member_price', price: 'jmp_price', entry: 'price' },
  point: { isOn: 'jg_is_point_price', price: 'jpp_price', entry: 'point' },
  saving: { isOn: 'jg_is_save_price', price: 'jsp_price', entry: 'saving' },
} as const
export type PriceKind = keyof typeof priceKinds
type PriceField = (typeof priceKinds)[PriceKind]['price']
type Priced = Partial<Record<PriceField, number | string>>

/** What a level pays for goods without specifications. */
export interface PriceOfLevel extends Partial<Record<(typeof priceKinds)[PriceKind]['entry'], Priced & { id: Id }>> {
  id: Id
  mcl_level_name: string
  /** In the shop; told with member prices only. */
  goo_price?: number | string
}

export interface PricesOfSpecifications {
  list: { spe_id: Id; spe: string }[]
  level: { id: Id; mcl_level_name: string; inactive?: boolean }[]
  /** The id is the level's; what one costs in the shop is told with member prices only. */
  columnDefData: { spe_id: Id; id: Id; mcl_level_name: string; value?: number | string; sl_sellingPrice?: number | string }[]
}

export interface MallAdvert {
  id: Id
  ja_title: string
  ja_sort: number | string
  ja_status: Id
  /** 1 leads to goods of the mall, 2 to an address outside. */
  ja_type: Id
  /** Of the online mall only: the page that shows it. */
  ja_position?: Id
  /** The mall's goods. */
  goods_id: Id
  goods?: Pick<MallGoods, 'id' | 'jg_name'>
  ja_url: string
  ja_cover_image: Id
  coverImage?: Picture
  updated_at: number
}

/** 1 to be paid, 2 paid, 3 confirmed, 4 shipped or packed, 5 received, 6 evaluated, 7 cancelled, -1 deleted. */
export type OrderState = -1 | 1 | 2 | 3 | 4 | 5 | 6 | 7

export interface MallOrder {
  id: Id
  jo_order: string
  jo_state: OrderState
  /** 1 delivered, 2 collected. */
  jo_type: 1 | 2
  member?: MemberCard
  jo_shipping: number | string
  jo_money: number | string
  jo_point: number | string
  jo_saving_money: number | string
  jo_total?: number | string
  jo_pickup_code: string
  /** What others were credited for it, which they keep when it is cancelled. */
  credited?: number
  /** The number of the invoice that its bill stands on. */
  invoice?: string
  created_at: number
  updated_at: number
  /** A list may leave it out. */
  orderDetail?: MallOrderLine[]
}

/** Times are 0 until then. */
export interface MallOrderDetail extends MallOrder {
  jo_order_time: number
  jo_payment_time: number
  jo_delivery_time: number
  jo_outbound_time: number
  jo_success_time: number
  jo_cancel_time: number
  /** Who collects it, and when. */
  jo_name: string
  jo_mobile: string
  jo_pickup_time: number
  address_id: Id
  memberAddress?: { ma_name: string; ma_telephone: string; province: string; city: string; district: string; ma_address: string } | null
  orderLogistics?: { jol_courier_number: string; jol_courier_company: string; jol_content: { status: string; time: string }[] } | null
  evaluation?: { id: Id; je_package_evaluation: Id; je_speed_evaluation: Id; je_steward_evaluation: Id; je_overall_evaluation: string } | null
  orderDetail: MallOrderLine[]
}

export interface MallOrderLine {
  goods_name: string
  goods_specification: string
  goodsSpecification?: Pick<Specification, 'id' | 'sl_title'> | null
  goods_selling_price: number | string
  goods_selling_point: number | string
  goods_selling_saving: number | string
  goods_number: number | string
  goods_shipping: number | string
  goods?: { coverImage?: Picture }
  coverImage?: Picture
}

/** With what an order is shipped, when it goes by courier. */
export interface Shipment {
  jol_courier_number: string
  jol_courier_company: string
  deliver_id?: Id
}

export interface MallSettings {
  js_name: string
  js_contact_person: string
  js_contact_phone: string
  js_address: string
  js_evaluation_rules: string
  js_service_description: string
  /** HTML. */
  js_description: string
  js_logo: Id
  logoImage?: Picture
  /** Of the points mall only: whether its cart and the one at the counter are one. */
  js_is_share?: Id
  /** Of the online mall only; read as one text joined by commas. */
  js_hot_tags?: string[] | string
  js_qw_wechat_corpId?: string
  js_qw_wechat_url?: string
  js_qw_wxapp_corpId?: string
  js_qw_wxapp_url?: string
}

type Pages = { pageIndex: number; pSize?: number }
type Wording = <Payload, Data>(operation: Operation<Payload, Data>) => Operation<Payload, Data>

function mall(path: string, named: Wording, { adverts = named, moves = named } = {}) {
  const prices = (name: string) => ({
    getLevelList: named(get<{ goods_id: Id }, PriceOfLevel[]>(`${path}${name}/level-list`)),
    getList: named(get<{ goods_id: Id }, PricesOfSpecifications>(`${path}${name}`)),
    setData: named(change<Priced & { goods_id: Id; level_id: Id; spe_id: Id; id?: Id }>(`${path}${name}/set-price`)),
    setAll: named(change<Priced & { goods_id: Id; level_id: Id }>(`${path}${name}/set-all`)),
  })
  return {
    goods: {
      getManageLists: named(get<Pages & { status?: Id; nameParams?: string }, Paged<MallGoodsRow>>(`${path}goods/manage-lists`)),
      getItem: named(view<MallGoods>(`${path}goods/view`)),
      /** Refuses an article that the mall has; the id is the article's. */
      verifyGoods: named(get<{ jfmallGoodsId: Id }>(`${path}goods/verify-goods`)),
      setData: named(save<Partial<MallGoods>, MallGoods | undefined>(`${path}goods/`)),
      delData: named(removeAll(`${path}goods/alldel`)),
    },
    prices: { member: prices('member-price'), point: prices('point-price'), saving: prices('saving-price') },
    adverts: {
      getData: adverts(get<Pages & { status?: Id; text?: string; position?: Id }, Paged<MallAdvert>>(`${path}advert`)),
      getItem: named(view<MallAdvert>(`${path}advert/view`)),
      setData: named(save<Partial<MallAdvert>>(`${path}advert/`)),
      delData: named(removeAll(`${path}advert/alldel`)),
    },
    orders: {
      getData: named(get<Pages & { text?: string; state?: Id; currentMemberId?: Id }, Paged<MallOrder>>(`${path}order`)),
      getItem: named(view<MallOrderDetail>(`${path}order/view`)),
      setData: moves(post<{ id: Id; state: OrderState } & Partial<Shipment>, Pick<MallOrder, 'jo_state'>>(`${path}order/set-state`)),
    },
    settings: {
      getItem: named(get<void, MallSettings | null>(`${path}config`)),
      setData: named(save<Partial<MallSettings>>(`${path}config/`)),
    },
  }
}

export type Mall = ReturnType<typeof mall>

const online = { jg_: 'wg_', jo_: 'wo_', ja_: 'wa_', js_: 'ws_', jmp_: 'wmp_', jpp_: 'wpp_', jsp_: 'wsp_', jol_: 'wol_', jfmall: 'wxmall' }

/** The malls, by the kind of their bills. */
export const malls = {
  jfmall: /* @__PURE__ */ mall('jfmall/v1/', (operation) => operation),
  wxmall: /* @__PURE__ */ mall('wxmall/v1/', speaking(online), {
    adverts: speaking(online, { text: 'searchQuery', status: 'adStatus', position: 'adPosition' }),
    moves: speaking(online, {}),
  }),
}
export type MallName = keyof typeof malls

/** What the online mall has on sale. */
export const getOnSale = /* @__PURE__ */ speaking(online)(get<Pages & { search?: string }, Paged<OnSale>>('wxmall/v1/goods'))
export const getFreightData = getAll<void, { id: Id; wft_name: string }>('wxmall/v1/freight/lists')
export const getDelivery = getAll<void, { id: Id; dm_name: string }>('v3/delivery/lists')
