/*
 * Sets up the shop before its first customer, each step handing its ids to the next: stores, then
 * the account that owns them, then levels, goods, parties and offers, and at last what each store
 * has at its counter. openStores can be used alone for an account with empty stores. The result of
 * openShop is what the rest of the demo works with, much of it by position in its lists.
 */
import { addAccount } from '../http/accounts.ts'
import { saveSettings } from '../kit/settings.ts'
import type { Writer } from '../kit/writer.ts'
import { levels, staff, tags } from './catalogue.ts'
import { addGoods } from './goods.ts'
import { addLibrary } from './library.ts'
import { addOffers } from './offers.ts'
import { addParties } from './parties.ts'

export const demoAccount = 'demo'
/** Its plate, by which it gets fuel at a price of its own. */
export const deliveryVan = '浙A62K08'

const city = { province: '浙江省', province_code: '330000', city: '杭州市', city_code: '330100' }

const stores = [
  { name: '山月茶点铺', ...city, district: '西湖区', district_code: '330106', adcode: '330106', address: '山月路18号', contact_tel: '0571-00001818', lng: 120.13, lat: 30.26 },
  { name: '山月茶点铺（学府店）', ...city, district: '余杭区', district_code: '330110', adcode: '330110', address: '学府街206号', contact_tel: '0571-00002206', lng: 120.02, lat: 30.28 },
]

/** The account and its stores, with nothing in them. */
export function openStores(write: Writer, password: string) {
  // The stores come first because the account is saved with their ids.
  const storeIds = addStores(write)
  addAccount(write.db, { username: demoAccount, password, name: '林晚', stores: storeIds, picture: write.picture('person', '#7d9c93', '#4a6b61', 'manager') })
  addPayMarks(write)
  return storeIds
}

/**
 * Taken from what openShop returns, so a change there reaches all who work with a shop.
 */
export type Shop = ReturnType<typeof openShop>

/** The shop as it stands before the first customer. */
export function openShop(write: Writer, password: string) {
  const storeIds = openStores(write, password)

  // The colour goes only into the mark, drawn with the first character of the name; the rest of
  // the level is spread last and wins over the common values. The ids keep the catalogue's order,
  // on which shop.levels[0] and the like depend.
  const levelIds = levels.map(({ colour, ...level }) => write.shared('memberLevel', {
    mcl_default: 2, mcl_card_price: 0, mcl_grow_rate: 0, mcl_gift_point: 0, mcl_gift_money: 0, mcl_cover_image: write.mark(level.mcl_level_name[0]!, colour), ...level,
  }))
  const tagIds = tags.map(([mti_name, mti_content]) => write.shared('memberTag', { mti_name, mti_content, mti_status: '1' }))
  // Goods need the level ids for their member prices, and the offers below need the services saved
  // here.
  const menu = addGoods(write, levelIds)
  const parties = addParties(write, storeIds)
  const offers = addOffers(write, { stores: storeIds, levels: levelIds, services: menu.services })

  addLibrary(write)
  addFuel(write, storeIds)
  addStaff(write, storeIds)
  for (const store of storeIds) {
    addCounter(write, store)
    addNews(write, store)
  }
  // Menu and offers are spread side by side, so a name used in both would be lost from the menu.
  return { stores: storeIds, levels: levelIds, tags: tagIds, parties, ...menu, ...offers }
}

function addStores({ db, picture }: Writer) {
  const logo = picture('cup', '#3f6f5f', '#d9a441', 'logo')
  const front = picture('house', '#b98a72', '#7f4f3a', 'front')
  return stores.map((store, index) => {
    const data = { ...store, contact_people: '林晚', contact_moblie: '19900001818', logo, loop_image: [front], description: '<p>现泡鲜茶、手作糕点，二楼设茶室。</p>' }
    // The ids are set and not left to the database: the first store is 1, the second 2. The desk
    // starts in store 1, and the staff are looked up by these numbers.
    return Number(db.sql.run`INSERT INTO stores (id, data) VALUES (${index + 1}, ${JSON.stringify(data)})`.lastInsertRowid)
  })
}

/**
 * Draws one mark for each way to pay, under a name made from its key, such as pay-wxPay. Two ways
 * may share a character and colour, but not a key.
 */
function addPayMarks({ mark }: Writer) {
  for (const [key, character, colour] of [
    ['wxPay', '微', '#2fa84f'], ['aliPay', '支', '#2f7fe0'], ['cashPay', '现', '#d9822b'], ['rechargePay', '储', '#8a5bc7'], ['pointPay', '积', '#d1a11f'],
    ['blankPay', '卡', '#3c6e91'], ['wechatPersonalPay', '个', '#2fa84f'], ['alipayPersonalPay', '个', '#2f7fe0'], ['otherPay', '其', '#8b8f94'],
  ] as const) mark(character, colour, `pay-${key}`)
}

/** What each till has at hand: amounts to tap or to pay by a code, the receipt printer and what stored value and points may do. */
function addCounter({ db, ownTo }: Writer, store: number) {
  saveSettings(db, store, { erp_erp_depotStatus: 1 })
  // The amount also serves as its order, so the buttons run from small to large. The keys of the
  // object arrive as text, so fm_type is '1' and not 1.
  for (const [type, amounts] of Object.entries({ 1: [10, 50, 100], 2: [12, 16, 20, 30, 50], 3: [100, 200, 300, 500, 1000], 4: [10, 20, 50, 100] })) {
    for (const amount of amounts) ownTo(store, 'fixedAmount', { fm_type: type, fm_order: amount, fm_parameter: String(amount) })
  }
  // These three are saved without an fm_type, which sets them apart from the amounts above.
  for (const amount of [10, 30, 66]) ownTo(store, 'fixedAmount', { fm_order: amount, fm_parameter: String(amount) })
  ownTo(store, 'printer', { cp_name: '前台小票机', cp_status: '1', cp_model: 'paper', cp_property: 'smblue', cp_shared: 'smblue', cp_bluetooth_uuid: '' })
  for (const scene of ['consume', 'quickConsume', 'addCount', 'addGroupCount', 'addDuration', 'addGroupDuration']) {
    // The scene becomes part of the name, as in consume_addCount_moneyCashRatio. Six settings for
    // six scenes make 36 in a store.
    saveSettings(db, store, Object.fromEntries(Object.entries({
      moneyCashSwitch: 1, moneyCashRatio: 100, pointCashSwitch: 1, pointCashRatio: 50, pointUseCashSwitch: 1, pointUseCashSRatio: 100,
    }).map(([name, value]) => [`consume_${scene}_${name}`, value])))
  }
}

/**
 * Gives a store two pieces of news. The second spreads the common values first and then puts its
 * own sn_picture over the one drawn.
 */
function addNews({ ownTo, picture }: Writer, store: number) {
  const news = { sn_status: 1, sn_picture: picture('cup', '#c47f17', '#f3e3c3') }
  ownTo(store, 'storeNews', { ...news, sn_title: '桂花乌龙上市', sn_content: '<p>今秋的新桂花，配半发酵的乌龙，每日现泡。</p>' })
  ownTo(store, 'storeNews', { ...news, sn_title: '茶室预约须知', sn_content: '<p>小包间请提前一天预约。</p>', sn_picture: '' })
}

function addStaff({ shared, ownTo }: Writer, storeIds: number[]) {
  // Positions are gathered from the staff of all stores and made once each, so that people in
  // different stores share them.
  const positions = new Map([...new Set(Object.values(staff).flat().map(([, position]) => position))].map((prp_name) =>
    [prp_name, shared('position', { prp_name, prp_status: '1', prp_open_card_reward: 5, prp_consume_reward: 2 })]))
  for (const store of storeIds) {
    for (const [index, [pru_name, position]] of staff[store]!.entries()) {
      // Store and a three-digit index end the phone number: the third person in store 1 has
      // 19900001002.
      ownTo(store, 'staff', { pru_name, pru_telephone: `1990000${store}${String(index).padStart(3, '0')}`, position_id: positions.get(position), pru_status: '1' })
    }
  }
}

/**
 * The fuels are shared and the guns belong to a store: in both, gun 1 gives the first fuel and gun
 * 2 the second, so a further fuel brings a further gun to each store.
 */
function addFuel({ shared, ownTo }: Writer, storeIds: number[]) {
  const fuels = ([['92#汽油', 7.5, 7.2], ['95#汽油', 8, 7.7]] as const).map(([op_name, owk_price, sellingPrice]) => shared('oilProduct', {
    op_name, owk_price, memberPrice: { nowPriceTpe: 1, sellingPrice, pointRebate: 1 }, vehiclePrice: { nowPriceTpe: 2, sellingPrice: 94, pointRebate: 50 },
  }))
  // The same plate is given to the second known member, so the van is found both as a vehicle and
  // as hers or his.
  shared('oilVehicle', { plate: deliveryVan })
  for (const store of storeIds) {
    for (const [index, oil_id] of fuels.entries()) ownTo(store, 'oilGun', { og_name: `${index + 1}号枪`, og_sort: index, oil_id, og_currentMoney: 0, og_currentStatus: 0 })
  }
}
