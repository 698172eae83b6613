/*
 * Times scanning, reading and settling a cart, and listing and searching goods, in a shop with 100
 * added goods and in one with many. `openShop` fills each database and notes the goods type that
 * one of the requests filters by. Once a shop is running, the last function puts ten goods into
 * its cart, which the cart requests rely on.
 */
import * as commonConsume from '#store/commonConsume.ts'
import * as components from '#store/components.ts'
import * as goodsManage from '#store/goodsManage.ts'
import { saveGoods, saveSpecifications } from '../server/areas/goods/saveGoods.ts'
import { settle, startShop } from '../server/testing.ts'
import { compareShops, type Till } from './shops.ts'

const cart = { consumehangup_id: 0, member_id: 0 }
const scan = (bar_code: string) => (till: Till) => till(commonConsume.addShoppingCart, { ...cart, bar_code })
/**
 * The number 07 becomes 6910000070; 13 alone ends in 1, as 6910000131.
 */
const basket = ['07', '08', '09', '10', '11', '12', '13', '17', '18', '19'].map((number) => `69100${number.padStart(4, '0')}${number === '13' ? 1 : 0}`)

/**
 * The amount is added up from the rows just read, so it fits the cart whatever the goods cost.
 */
async function settleBasket(till: Till) {
  const { data: rows } = await till(commonConsume.getShoppingCartList, cart)
  const amount = rows.reduce((sum, { chud_totalPrice }) => sum + Number(chud_totalPrice), 0)
  return settle(till, { scene: 'consume', amount, payload: { goodsData: rows.map(({ id }) => id) } })
}

const list = { type: 1, page: 1, pSize: 20 }
/**
 * Set by `openShop` for each shop and read when a request runs. The value of the shop opened last
 * serves both, so the type must have the same id in both.
 */
let type = 0

await compareShops([100, Number(process.env.GOODS || 20_000)], openShop, {
  'scan a bar code': {
    request: scan(basket[0]!),
    // Sets the first row back to one piece, so that the scans of earlier rounds don't pile up in
    // the cart.
    async after(till) {
      const { data: [row] } = await till(commonConsume.getShoppingCartList, cart)
      await till(commonConsume.addShoppingCart, { number_type: 'update', buffer_id: row!.id, chud_consumeNumber: 1 })
    },
  },
  'read a cart of 10': { request: (till) => till(commonConsume.getShoppingCartList, cart) },
  'settle 10 goods': { request: settleBasket },
  'first page of the goods': { request: (till) => till(goodsManage.getListData, list) },
  'page in the middle': { request: (till, goods) => till(goodsManage.getListData, { ...list, page: Math.ceil(goods / 40) }) },
  'of a type': { request: (till) => till(goodsManage.getListData, { ...list, goodsTypeId: type }) },
  'search by a part of the name': { request: (till) => till(goodsManage.getListData, { ...list, text: '桂花糕' }) },
  'search by initials': { request: (till) => till(components.getListData, { type: [1], text: 'wyyc', page: 1, pageSize: 20 }) },
  'search for what there is not': { request: (till) => till(goodsManage.getListData, { ...list, text: '无此商品' }) },
}, async (till) => {
  // One after the other, so that the goods come into the cart in the order of the basket.
  for (const code of basket) await scan(code)(till)
})

/** Every third of the goods comes in three sizes. */
async function openShop(goods: number, database: string) {
  const server = await startShop({ database })
  const { db } = server
  db.transaction(() => {
    type = Number(db.sql.get`SELECT id FROM records WHERE kind = 'goodsType'`!.id)
    for (let index = 0; index < goods; index++) {
      const id = saveGoods(db, undefined, {
        goo_name: `${['龙井', '毛尖', '碧螺春', '普洱', '铁观音'][index % 5]}${index}号`, goo_code: `88${index}`, goo_pinYin: 'LJ', goo_sort: index % 500 + 10,
        goo_goodsOrService: 1, goodsTypeId: type, goo_price: 12, goo_content: '<p>产地直采，密封保存。</p>'.repeat(20),
      }, 0)
      // Index 0, 3, 6 and so on go further: 34 of 100 goods.
      if (index % 3) continue
      // Negative numbers that tie each price below to its value of the specification. For index 3,
      // size -2 is called 2两, has the code 9932 and costs 20.
      const sizes = [-1, -2, -3]
      saveSpecifications(db, id, [{ mainValue: '规格', layoutItem: sizes.map((size) => ({ id: size, itemValue: `${-size}两` })) }],
        sizes.map((size) => ({ values: [size], code: `99${index}${-size}`, price: -10 * size })))
    }
  })
  return server
}
