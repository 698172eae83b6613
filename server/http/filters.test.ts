/*
 * Saves one name as goods, as a tag and as a member, and expects four lists to find it by part of
 * its text. Lowering the text in JavaScript would turn `É` into `é` and the wide `Ｖ` into `ｖ`,
 * while the database leaves both alone, and the search would find nothing.
 */
import { expect, test } from 'vitest'
import * as erpNumber from '#store/erpNumber.ts'
import * as goodsManage from '#store/goodsManage.ts'
import * as memberList from '#store/memberList.ts'
import * as memberTag from '#store/memberTag.ts'
import { saveGoods } from '../areas/goods/saveGoods.ts'
import { openTestShop } from '../testShop.ts'

const { server: { db }, call } = await openTestShop({ members: 0 })

// The database lowers A to Z only.
test.each([['13900000001', 'ＶＣ咀嚼片', 'ＶＣ'], ['13900000002', 'CAFÉ拿铁小姐', 'cafÉ拿铁小']])('%s: %s is found by %s', async (phone, name, text) => {
  saveGoods(db, undefined, { goo_name: name, goo_goodsOrService: 1, goo_price: 1 }, 0)
  await call(memberTag.setData, { mti_name: name })
  await call(memberList.setData, { mem_memberCardNum: phone, mem_memberMobile: phone, mem_memberName: name, membercardlevel_id: 1 })
  const names = [
    (await call(goodsManage.getListData, { type: 1, text, page: 1, pSize: 10 })).data.list[0]?.goo_name,
    (await call(erpNumber.getListData, { text, page: 1, pSize: 10 } as never)).data.list[0]?.goo_name,
    (await call(memberTag.getMembertagList, { text, page: 1, pSize: 10 })).data.list[0]?.mti_name,
    (await call(memberList.getListData, { text, state: 1, page: 1, pSize: 10 })).data.list[0]?.mem_memberName,
  ]
  // A list without a hit gives `undefined` in its place, so a failure shows which of the four
  // missed.
  expect(names).toEqual([name, name, name, name])
})
