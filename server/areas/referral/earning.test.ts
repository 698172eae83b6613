/*
 * Pays bills in a test shop and reads back who earned by them, for distributors and for agents.
 * family builds a fresh chain of members, book pays a bill in one transaction, and earned lists
 * name, tier and amount for it; several tests then ask the pages for the same figures. The shop is
 * opened once, so settings, levels and records left by one test are there for the next.
 */
import { beforeAll, describe, expect, test } from 'vitest'
import { sumOf } from '#shared/amount.ts'
import { formatDate } from '#blocks/time.ts'
import * as fxzx from '#store/fxzx.ts'
import * as market from '#store/market.ts'
import * as memberList from '#store/memberList.ts'
import { addRecord, recordsOf } from '../../kit/records.ts'
import type { Booking, Line } from '../../ledger/booking.ts'
import type { Ledger } from '../../ledger/ledger.ts'
import { openTestShop } from '../../testShop.ts'
import { tillLedger } from '../../testing.ts'

const { server: { db }, call } = await openTestShop()
/**
 * One moment, in whole seconds, for all that the tests book; the charts are asked for the same
 * day.
 */
const now = Math.floor(Date.now() / 1000)

/**
 * Each piece of work gets a ledger of its own inside a transaction, as the booking and the
 * earnings that follow belong together.
 */
const atTill = <Result>(work: (ledger: Ledger) => Result) => db.transaction(() => work(tillLedger(db, now)))
const memberOf = (id: number) => atTill((ledger) => ledger.member(id))

/**
 * Counts up with every member, so that no two share a card number. Names do repeat from family to
 * family.
 */
let card = 70_000_000
async function join(mem_memberName: string) {
  const { data } = await call(memberList.setData, { mem_memberCardNum: String(++card), mem_memberName, membercardlevel_id: 1 })
  return Number(data.id)
}

/** A buyer with three above her, the nearest first. */
async function family(client: typeof fxzx | typeof market, buyerEarns = false) {
  const [usual] = (await call(client.getLevelList, undefined)).data
  // The order matters: each one's parent is the next in the list.
  const members = [await join('买'), await join('下'), await join('中'), await join('上')] as const
  // Admitting comes before binding, because bind refuses a parent who isn't admitted. The buyer is
  // left out unless she is to earn herself.
  for (const pfm_member_id of members.slice(buyerEarns ? 0 : 1)) await call(client.setMarketMember, { pfm_member_id, pfm_level_id: usual!.id, pfm_weights: 0 })
  // The last one has nobody above her, so only three bonds are made.
  for (const [index, memberId] of members.slice(0, 3).entries()) {
    expect((await call(client.marketBindMember, { memberId, parentMemberId: members[index + 1]! })).code).toBe(200)
  }
  return members
}

const book = (booking: Omit<Booking, 'member'>, member: number) => atTill((ledger) => ledger.book({ ...booking, member: ledger.member(member) })).id
/**
 * Amounts are stored in hundredths. Sorting by id gives the order of earning: line by line, and
 * the nearest tier first within a line.
 */
const earned = (document: number) => db.sql.all`SELECT called, tier, amount / 100.0 amount FROM earnings JOIN records ON records.id = earner
  JOIN members ON members.id = records.data ->> 'pfm_member_id' WHERE document = ${document} ORDER BY earnings.id`.map(({ called, tier, amount }) => [called, tier, amount])
const cash = (value: number) => [{ key: 'wxPay', value }]

describe('an order of the online mall earns', () => {
  const [usual, special, off] = [900_001, 900_002, 900_003]
  beforeAll(async () => {
    const levels = recordsOf(db, 'fxzxLevel')
    // These percentages, 15, 5.5 and 2, are behind the expected figures below. One is text, as a
    // form field would send it.
    await call(fxzx.setData, { id: levels[0]!.id, pfl_one_fxzx_proportion: 15, pfl_two_fxzx_proportion: '5.5', pfl_three_fxzx_proportion: 2 })
    // Each tier also carries a value that must not count. Tier one is paid 3 for each piece and
    // not 50 percent, tier two 1 percent and not 9 for each piece, and tier three has an empty
    // rate and earns nothing.
    const row = { fgm_one_fxzx_type: 2, fgm_one_amount: 3, fgm_one_proportion: 50, fgm_two_fxzx_type: 1, fgm_two_amount: 9, fgm_two_proportion: 1, fgm_three_fxzx_type: 1, fgm_three_amount: 9, fgm_three_proportion: '' }
    // The usual goods hold the same row, but their amount type 1 leaves it unused and the level
    // decides. Goods 900_004, used in a case below, get no record at all.
    for (const [fgs_goods_id, fgs_is_fxzx, fgs_amount_type] of [[usual, 1, 1], [special, 1, 2], [off, -1, 1]] as const) {
      addRecord(db, 'fxzxGoods', { fgs_goods_id, fgs_is_fxzx, fgs_amount_type, commissions: [{ ...row, fgm_level_id: levels[0]!.id }] }, { now })
    }
  })
  // The total is for the whole quantity: 200 for 4 pieces makes a price of 50 each.
  const line = (goods: number, total: number, quantity = 1): Line => ({ goods, name: '茶', quantity, moved: 0, listPrice: total / quantity, price: total / quantity, total })

  interface Case {
    lines: Line[]
    set?: Partial<fxzx.DistributionSettings>
    buyerEarns?: boolean
    discount?: number
    /** What becomes of the one in the middle. */
    middle?: 'cancelled' | 'deleted'
  }
  // Rounding is to the nearest cent: 6.1 at 15 percent is 0.915 and gives 0.92, at 2 percent 0.122
  // gives 0.12. 23 at 5.5 percent is exactly 1.265 and has to give 1.27, though binary fractions
  // may put it slightly lower. Four special pieces for 200 bring 3 × 4 = 12 and 1 percent = 2. A
  // buyer who earns herself takes tier one, which pushes the topmost out of the three tiers.
  test.each<[string, Case, unknown[]]>([
    ['those of three tiers, by the rates of their level', { lines: [line(usual, 100)] }, [['下', 1, 15], ['中', 2, 5.5], ['上', 3, 2]]],
    ['as many tiers as are set', { lines: [line(usual, 100)], set: { pfc_level: 2 } }, [['下', 1, 15], ['中', 2, 5.5]]],
    ['nobody while distribution is off', { lines: [line(usual, 100)], set: { pfc_level: -1 } }, []],
    ['cents, halves up', { lines: [line(usual, 6.1)] }, [['下', 1, 0.92], ['中', 2, 0.34], ['上', 3, 0.12]]],
    ['half a cent in full', { lines: [line(usual, 23)] }, [['下', 1, 3.45], ['中', 2, 1.27], ['上', 3, 0.46]]],
    ['a distributor by what she buys herself', { lines: [line(usual, 100)], set: { pfc_in_buy_status: 1 }, buyerEarns: true }, [['买', 1, 15], ['下', 2, 5.5], ['中', 3, 2]]],
    ['not by that where the store doesn\'t want it', { lines: [line(usual, 100)], buyerEarns: true }, [['下', 1, 15], ['中', 2, 5.5], ['上', 3, 2]]],
    ['what the goods say, for each piece or of the price', { lines: [line(special, 200, 4)] }, [['下', 1, 12], ['中', 2, 2]]],
    ['nothing by goods that take no part', { lines: [line(off, 100), line(900_004, 100)] }, []],
    ['by each line, whatever a coupon took off', { lines: [line(usual, 100), line(special, 10)], discount: 50 }, [['下', 1, 15], ['中', 2, 5.5], ['上', 3, 2], ['下', 1, 3], ['中', 2, 0.1]]],
    ['nothing where nothing was paid', { lines: [line(special, 100)], discount: 100 }, []],
    ['nothing by a line that cost points alone', { lines: [line(special, 0), line(usual, 10)] }, [['下', 1, 1.5], ['中', 2, 0.55], ['上', 3, 0.2]]],
    ['nobody above one who was cancelled', { lines: [line(usual, 100)], middle: 'cancelled' }, [['下', 1, 15]]],
    ['nobody above one who was deleted', { lines: [line(usual, 100)], middle: 'deleted' }, [['下', 1, 15]]],
  ])('%s', async (_, { lines, set, buyerEarns, discount = 0, middle: fate }, expected) => {
    // Both settings are written for every case, since the one before may have changed them; what
    // the case asks for comes last and wins.
    await call(fxzx.setConfigData, { pfc_level: 3, pfc_in_buy_status: -1, ...set })
    const [buyer, , middle] = await family(fxzx, buyerEarns)
    // The page is asked by member, and its answer holds the id of the record, which the change
    // needs.
    if (fate === 'cancelled') await call(fxzx.setMemberData, { id: (await call(fxzx.getMemberItemDatas, { id: middle })).data.id, pfm_weights: -3 })
    if (fate === 'deleted') {
      await call(memberList.setData, { id: middle, mem_memberStatus: 2 })
      // Makes sure that the member is really gone; otherwise the case would test an unbroken
      // chain.
      expect((await call(memberList.delData, [middle])).code).toBe(200)
    }
    // The discount comes off the payment alone. For lines of 100 and 10 with 50 off, 60 is paid,
    // yet the earnings are still reckoned on 100 and 10.
    const due = lines.reduce((sum, { total }) => sum + total, 0)
    expect(earned(book({ kind: 'wxmall', lines, due, couponDiscount: discount, payments: cash(due - discount) }, buyer))).toEqual(expected)
  })

  test('what waits for its days, until the order is cancelled', async () => {
    await call(fxzx.setConfigData, { pfc_level: 3, pfc_settlement_mode: 2, pfc_settlement_days: '7' })
    const [buyer, nearest] = await family(fxzx)
    const waiting = book({ kind: 'wxmall', lines: [line(usual, 100)], payments: cash(100) }, buyer)
    // What the nearest has been credited, what still waits, and how many orders count for her.
    const figures = async () => {
      const { pfm_total_fxzx_amount, waitFxzxAmount, recordCount } = (await call(fxzx.getMemberItemDatas, { id: nearest })).data
      return [pfm_total_fxzx_amount, waitFxzxAmount, recordCount]
    }
    expect(await figures()).toEqual([0, 15, 1])
    // Changing the mode touches later orders only: the 15 from the first order go on waiting.
    await call(fxzx.setConfigData, { pfc_settlement_mode: 1 })
    // Two lines, but one order: 10 and 20 at 15 percent add 4.5 to the credited sum, and the count
    // rises by one.
    book({ kind: 'wxmall', lines: [line(usual, 10), line(usual, 20)], payments: cash(30) }, buyer)
    expect(await figures()).toEqual([4.5, 15, 2])
    // Undoing the order drops the 15 that waited and leaves the 4.5 from the other order alone.
    atTill((ledger) => ledger.undo(waiting))
    expect(await figures()).toEqual([4.5, 0, 1])

    // She finds by her own number what others have bought.
    const { list } = (await call(fxzx.getFxzxOrderLists, { memberInfo: memberOf(nearest).card })).data
    // One row for each line, with the sum of all three tiers, 22.5 percent: 20 gives 4.5, 10 gives
    // 2.25, and the cancelled 100 still shows 22.5 with status -1.
    expect(list.map(({ fxzxRecord, record }) => [fxzxRecord!.pfr_status, record!.totalFxzxAmount])).toEqual([[2, 4.5], [2, 2.25], [-1, 22.5]])
    const { data } = await call(fxzx.getFxzxOrderView, { id: list[0]!.fgr_order_id })
    // Here the lines of the order are added up for each person: 30 at 15, 5.5 and 2 percent.
    expect(data.fxzxMemberData.map(({ fxzxMemberName, fxzxAmount, fxzxAmountStatus }) => [fxzxMemberName, fxzxAmount, fxzxAmountStatus]))
      .toEqual([['下', 4.5, '已入账'], ['中', 1.65, '已入账'], ['上', 0.6, '已入账']])
  })

  test('what was credited, also when the order is cancelled, which counts no longer', async () => {
    await call(fxzx.setConfigData, { pfc_level: 3, pfc_settlement_mode: 1, pfc_in_buy_status: -1 })
    const [buyer, nearest] = await family(fxzx)
    // Gathers the same facts from the distributor's own page, the list of those below her and the
    // charts, parted into what was earned and what was ordered, because undoing treats the two
    // differently.
    const figures = async () => {
      const { recordCount, pfm_total_fxzx_amount } = (await call(fxzx.getMemberItemDatas, { id: nearest })).data
      const [friend] = (await call(fxzx.getFxzxSonMemberData, { fxzxMemberId: nearest })).data.list
      const day = formatDate(now)
      const { analysisData, listAmount } = (await call(fxzx.getFxzxchartsData, { startTime: day, endTime: day, pageQuantity: 1, pSizeQuantity: 1, pageAmount: 1, pSizeAmount: 1000 })).data
      return {
        earned: [pfm_total_fxzx_amount, analysisData!.fxzxAmount![0]],
        orders: [recordCount, friend!.sonOrderCount, friend!.sonOrderAmount, analysisData!.orderQuantity![0], analysisData!.orderAmount![0], sumOf(listAmount!.map((row) => row.fgr_total_amount))],
      }
    }
    const before = await figures()
    const order = book({ kind: 'wxmall', lines: [line(usual, 100)], payments: cash(100) }, buyer)
    const { earned: credited, orders } = await figures()
    // The first three figures belong to a new family and start at 0. The last three cover the
    // whole shop for the day, so only their growth is compared: one order, 100 and 100.
    expect(orders).toEqual([1, 1, 100, ...before.orders.slice(3).map((figure, index) => Number(figure) + [1, 100, 100][index]!)])
    atTill((ledger) => ledger.undo(order))
    // The order figures fall back to where they were, while the credited sums stay.
    expect(await figures()).toEqual({ earned: credited, orders: before.orders })
  })

  test('sums that are the same on every page', async () => {
    // Large enough to hold everything on one page, as the sums below are taken over the rows
    // returned.
    const all = { page: 1, pSize: 1000 }
    // Both statuses are fetched, since people who no longer take part may still have earned.
    const people = await Promise.all(([1, -1] as const).map(async (fxzxMemberStatus) => (await call(fxzx.getMemberData, { ...all, fxzxMemberStatus })).data.list))
    const details = await Promise.all(people.flat().map(async ({ pfm_member_id }) => (await call(fxzx.getMemberItemDatas, { id: pfm_member_id })).data))
    // Undone orders have a negative status and are left out of the total.
    const orders = (await call(fxzx.getFxzxOrderLists, all)).data.list.filter(({ fxzxRecord }) => Number(fxzxRecord!.pfr_status) > 0)
    const paid = (await call(fxzx.getFxzxTakeRecordList, { ...all, takeStatus: 3 })).data.list
    const days = { startTime: formatDate(now - 365 * 86_400), endTime: formatDate(now) }
    const { fxzxData = [] } = (await call(fxzx.getFxzxchartsData, { ...days, pageQuantity: 1, pSizeQuantity: 1, pageAmount: 1, pSizeAmount: 1 })).data.analysisData!
    const chart = Object.fromEntries(fxzxData.map(({ title, value }) => [title, value]))
    // Without this, the comparisons below would also hold in a shop where nobody had earned.
    expect(chart['分销金额']).toBeGreaterThan(0)
    expect(sumOf(orders.map(({ record }) => record!.totalFxzxAmount))).toBe(chart['分销金额'])
    // The same total seen from the people: whatever was earned is either credited or still
    // waiting.
    expect(sumOf(details.flatMap(({ pfm_total_fxzx_amount, waitFxzxAmount }) => [pfm_total_fxzx_amount, waitFxzxAmount]))).toBe(chart['分销金额'])
    expect([sumOf(paid.map(({ ftr_amount }) => ftr_amount)), sumOf(details.map(({ pfm_take_fxzx_amount }) => pfm_take_fxzx_amount))]).toEqual([chart['已提现金额'], chart['已提现金额']])
  })
})

describe('a customer at the counter', () => {
  // The package is looked up again by name after saving, so each call needs a name that finds no
  // other package.
  const offer = async (pmp_name: string, pmp_fxzx_amount: number, pmp_fxzx_proportion: number, pmp_give_integral = 0) => {
    expect((await call(market.setPackageData, { pmp_name, pmp_fxzx_amount, pmp_fxzx_proportion, pmp_give_integral })).message).toBe('操作成功')
    return (await call(market.getPackageListData, { packageName: pmp_name })).data.list[0]!
  }
  beforeAll(async () => {
    const [usual] = recordsOf(db, 'marketLevel')
    // One gives 2 outright, one 15 percent of what is paid, and one no money but 30 points.
    const [fixed, rate, points] = [await offer('固定', 2, 0), await offer('比例', 0, 15), await offer('积分', 0, 0, 30)]
    // Each field joins a tier and an occasion. The first purchase holds the rate twice for the
    // nearest agent, which makes 30 percent.
    await call(market.setData, {
      id: usual!.id, newBindPackageData: [points], oneBindPackageData: [fixed, rate], twoBindPackageData: [points], threeBindPackageData: [],
      oneFirstConsumePackageData: [fixed, rate, rate], twoFirstConsumePackageData: [points], threeFirstConsumePackageData: [],
      oneConsumePackageData: [rate], twoConsumePackageData: [], threeConsumePackageData: [fixed],
    })
    // A package that a level holds can't be deleted, so this has to come after the levels are set.
    expect((await call(market.delPackageAll, { id: fixed.id })).message).toContain('不能删除')
    await call(market.setConfigData, { pfc_level: 3, pfc_in_buy_status: -1 })
  })

  test('brings more the first time that she pays than later, and gifts at once', async () => {
    const [buyer, , second] = await family(market)
    const before = memberOf(second).points
    // The bill is for 6.1 each time; whatever isn't paid is taken off by a coupon.
    const buy = (value: number) => book({ kind: 'quickConsume', due: 6.1, payments: cash(value), couponDiscount: 6.1 - value }, buyer)
    // A bill on which nothing is paid earns nothing and doesn't use up the first purchase, as the
    // next one shows.
    expect(earned(buy(0))).toEqual([])
    const first = buy(6.1)
    // 2 outright and 30 percent of 6.1, which is 1.83, make 3.83. The second tier holds a package
    // of points alone and has no earning in the list.
    expect(earned(first)).toEqual([['下', 1, 3.83]])
    expect(memberOf(second).points).toBe(before + 30)
    // From now on the nearest gets 15 percent, 0.915 rounded to 0.92, and the third tier the fixed
    // 2.
    expect(earned(buy(6.1))).toEqual([['下', 1, 0.92], ['上', 3, 2]])
    // Recharging isn't consumption, so no agent earns by it.
    expect(earned(book({ kind: 'rechargeMoney', payments: cash(100) }, buyer))).toEqual([])

    // What an agent was given stays when the purchase is undone.
    atTill((ledger) => ledger.undo(first))
    expect(memberOf(second).points).toBe(before + 30)
    const { list } = (await call(market.getMarketOrderList, { memberInfo: memberOf(buyer).card })).data
    // Type 1, the earnings from binding the family, is left out. The undone first purchase is
    // still listed, with its rates added up to 30.
    expect(list.filter(({ pmr_type }) => pmr_type !== 1).map((row) => [row.parentName, row.pmr_level, row.pmr_type, row.pmr_real_amount, row.pmr_proportion, row.pmr_amount]))
      .toEqual([['上', 3, 3, 6.1, 0, 2], ['下', 1, 3, 6.1, 15, 0.92], ['下', 1, 2, 6.1, 30, 3.83]])
  })

  test('is worth something for being brought, once in her life', async () => {
    const [, nearest, second] = await family(market)
    const total = async (id: number) => (await call(market.getMemberItemDatas, { id })).data.pfm_total_fxzx_amount
    // Read before the binding, because these two already have earnings and points from the
    // family's own bonds.
    const [guest, before, points] = [await join('客'), await total(nearest), memberOf(second).points]
    const bind = (parentMemberId: number) => call(market.marketBindMember, { memberId: guest, parentMemberId })
    await bind(nearest)
    const state = async () => [memberOf(guest).points, Number(await total(nearest)) - Number(before), memberOf(second).points - points]
    // The guest gets 30 points for being new, the nearest agent 2, as 15 percent of nothing paid
    // adds nothing, and the one above her 30 points.
    expect(await state()).toEqual([30, 2, 30])
    const { list } = (await call(market.getMarketSonMemberData, { fxzxMemberId: nearest, memberInfo: '客' })).data
    // The id in this list is that of the bond, which is what delSonBind expects.
    expect((await call(market.delSonBind, { id: list[0]!.id })).code).toBe(200)
    expect((await bind(nearest)).code).toBe(200)
    // Bound a second time to the same parent, she brings nothing more to anybody.
    expect(await state()).toEqual([30, 2, 30])
  })
})
