/*
 * Checks for both schemes when a referrer rises to a higher level. Every test sets the store's
 * rules and the conditions of its levels first, then makes a new family of three, so that nothing
 * from an earlier test counts for her. Orders, earnings and requests go straight through the
 * ledger, while joining, binding and deciding go through the calls. Most cases take her to just
 * below a condition, see that nothing has happened, and then take the one step that is missing.
 */
import { beforeAll, describe, expect, test } from 'vitest'
import * as fxzx from '#store/fxzx.ts'
import * as market from '#store/market.ts'
import * as memberList from '#store/memberList.ts'
import { catchUp } from '../../kit/due.ts'
import { addRecord, recordsOf } from '../../kit/records.ts'
import type { Ledger } from '../../ledger/ledger.ts'
import { openTestShop } from '../../testShop.ts'
import { tillLedger } from '../../testing.ts'

const { server: { db }, call } = await openTestShop()
/**
 * Taken once, so that all orders bear the same time and catchUp can be given a moment that is
 * surely later than any delay.
 */
const now = Math.floor(Date.now() / 1000)
const atTill = <Result>(work: (ledger: Ledger) => Result) => db.transaction(() => work(tillLedger(db, now)))
const [tea, cake] = [900_001, 900_002]

/**
 * Starts elsewhere than zero and is counted up before use, so no two members here share a card.
 */
let card = 60_000_000
async function join(mem_memberName: string) {
  const { data } = await call(memberList.setData, { mem_memberCardNum: String(++card), mem_memberName, membercardlevel_id: 1 })
  return Number(data.id)
}

describe.each([['fxzx', fxzx], ['market', market]] as const)('in %s', (scheme, client) => {
  let [usual, first, second]: fxzx.DistributionLevel[] = []
  const set = (level: Partial<fxzx.DistributionLevel>) => call(client.setData as typeof fxzx.setData, level)
  // Every call sends these four settings again, so a test starts from known values and names only
  // what differs: rising switched on, and done at once (method 1).
  const settings = (changes: Partial<fxzx.DistributionSettings>) => call(client.setConfigData, { pfc_level: 3, pfc_in_buy_status: -1, pfc_settlement_mode: 1, pfc_upgrade_method: 1, ...changes })

  beforeAll(async () => {
    [usual, first, second] = (await call(client.getLevelList, undefined)).data
    // All three steps above a buyer earn something, since orders count for her only through what
    // she has earned by them.
    await set({ id: usual!.id, pfl_one_fxzx_proportion: 10, pfl_two_fxzx_proportion: 10, pfl_three_fxzx_proportion: 10 })
    for (const fgs_goods_id of [tea, cake]) addRecord(db, 'fxzxGoods', { fgs_goods_id, fgs_is_fxzx: 1, fgs_amount_type: 1, commissions: [] }, { now })
    await call(market.setPackageData, { pmp_name: '一成', pmp_fxzx_amount: 0, pmp_fxzx_proportion: 10 })
    const granted = (await call(market.getPackageListData, { packageName: '一成' })).data.list
    // Makes six fields, three tiers by two occasions, such as oneFirstConsumePackageData, each
    // granting the same package. This does for market what the proportions above do for fxzx.
    const lists = ['one', 'two', 'three'].flatMap((tier) => ['FirstConsume', 'Consume'].map((occasion) => [`${tier}${occasion}PackageData`, granted]))
    await call(market.setData, { id: recordsOf(db, 'marketLevel')[0]!.id, ...Object.fromEntries(lists) })
  })

  /** The one who may rise, whom she has brought, and whom that one has brought. */
  async function family() {
    // All three only join here. Who is admitted and bound follows below, and the third is tied in
    // only by bringOther.
    const members = { her: await join('她'), friend: await join('友'), other: await join('友之友') }
    type Who = keyof typeof members
    const admit = (who: Who) => call(client.setMarketMember, { pfm_member_id: members[who], pfm_level_id: usual!.id, pfm_weights: 0 })
    const bind = (memberId: number, parent: Who) => call(client.marketBindMember, { memberId, parentMemberId: members[parent] })
    await admit('her')
    await bind(members.friend, 'her')
    const { id } = (await call(client.getMemberItemDatas, { id: members.her })).data
    const record = async () => (await call(client.getMemberItemDatas, { id: members.her })).data
    return {
      admit,
      /** Somebody brings a new member. */
      bring: async (who: Who, member?: number) => void expect((await bind(member ?? await join('新'), who)).code).toBe(200),
      // The friend must be admitted before anybody can be bound to her; the other is then two
      // steps below the one who may rise.
      bringOther: async () => {
        await admit('friend')
        await bind(members.other, 'friend')
      },
      // Each scheme counts its own kinds of bills, so the order must be of a kind that fits, or no
      // figure would move.
      buy: (who: Who, amount: number, goods = tea) => atTill((ledger) => ledger.book({
        kind: scheme === 'fxzx' ? 'wxmall' : 'consume', member: ledger.member(members[who]), payments: [{ key: 'wxPay', value: amount }],
        lines: [{ goods, name: '茶', quantity: 1, moved: 0, listPrice: amount, price: amount, total: amount }],
      })).id,
      // Earns exactly what is asked for, then approves (2) and pays (3) the request, as only paid
      // ones count towards a level.
      async withdraw(amount: number) {
        const request = atTill((ledger) => {
          ledger.earn({ scheme, earner: Number(id), member: members.friend, amount, due: 0 })
          return ledger.askFor({ scheme, earner: Number(id), member: members.her, amount, way: 'wxpay' })
        })
        for (const ftr_status of [2, 3]) expect((await call(client.setTakeAmountData, { id: request, ftr_status })).code).toBe(200)
      },
      level: async () => (await record()).level?.pfl_name,
      changes: async () => (await call(client.getLevelRecordListData, { fxzxId: id! })).data.list,
    }
  }
  type Family = Awaited<ReturnType<typeof family>>

  // Leaves the first level as the only one she can rise to.
  const off = () => set({ id: second!.id, pfl_status: -1 })
  // One condition is enough (type 1) unless a case says otherwise. Thresholds left from earlier
  // cases do no harm, as only the conditions listed in pfl_upgrade_property are looked at.
  const ask = (conditions: Partial<fxzx.DistributionLevel>) => set({ id: first!.id, pfl_type: 1, ...conditions })

  // Each case has a title, the conditions, what brings her close without reaching them, and the
  // last step that does.
  const cases: [string, Partial<fxzx.DistributionLevel>, (family: Family) => unknown, (family: Family) => unknown][] = [
    ['one of several things', { pfl_upgrade_property: [6, 9], pfl_self_order_quantity: 9, pfl_one_member_quantity: 2 }, ({ buy }) => buy('her', 5), ({ bring }) => bring('her')],
    ['all of several things', { pfl_type: 2, pfl_upgrade_property: [6, 9], pfl_self_order_quantity: 1, pfl_one_member_quantity: 2 }, ({ bring }) => bring('her'), ({ buy }) => buy('her', 5)],
    ['what all her orders come to', { pfl_upgrade_property: [1], pfl_order_amount: '100.1' }, async ({ buy, bringOther }) => {
      // Orders from both steps below and her own are added: 40 + 40 + 20 = 100, just short of
      // 100.1 until the friend spends another 0.1.
      await bringOther()
      buy('friend', 40)
      buy('other', 40)
      buy('her', 20)
    }, ({ buy }) => buy('friend', 0.1)],
    ['how many orders there are', { pfl_upgrade_property: [2], pfl_order_quantity: 3 }, ({ buy }) => [buy('friend', 40), buy('her', 1)], ({ buy }) => buy('friend', 1)],
    ['what those buy whom she has brought herself', { pfl_upgrade_property: [3], pfl_one_order_amount: 50 }, async ({ buy, bringOther }) => {
      // Neither the 500 of the one two steps below nor her own 500 may count; only the friend's
      // 49.9 + 0.1 reach 50.
      await bringOther()
      buy('other', 500)
      buy('her', 500)
      buy('friend', 49.9)
    }, ({ buy }) => buy('friend', 0.1)],
    ['how often they buy, though they earn by it themselves', { pfl_upgrade_property: [4], pfl_one_order_quantity: 2 }, async ({ buy, bringOther }) => {
      // Lets buyers earn by their own orders. The friend is then an earner of her order herself,
      // and it must still count as a direct one for the referrer above.
      await settings({ pfc_in_buy_status: 1 })
      await bringOther()
      buy('other', 500)
      buy('friend', 1)
    }, ({ buy }) => buy('friend', 1)],
    ['what she buys herself', { pfl_upgrade_property: [5], pfl_self_order_amount: 50 }, ({ buy }) => [buy('friend', 500), buy('her', 49)], ({ buy }) => buy('her', 1)],
    ['how often she buys', { pfl_upgrade_property: [6], pfl_self_order_quantity: 2 }, ({ buy }) => [buy('friend', 5), buy('her', 5)], ({ buy }) => buy('her', 5)],
    ['how many came through her', { pfl_upgrade_property: [7], pfl_son_member_quantity: 3 }, ({ bringOther }) => bringOther(), ({ bring }) => bring('friend')],
    ['how many of them earn, too', { pfl_upgrade_property: [8], pfl_son_fxzx_quantity: 2 }, ({ bringOther }) => bringOther(), ({ admit }) => admit('other')],
    ['how many she has brought herself', { pfl_upgrade_property: [9], pfl_one_member_quantity: 2 }, ({ bringOther }) => bringOther(), ({ bring }) => bring('her')],
    ['how many of those earn, too', { pfl_upgrade_property: [10], pfl_one_fxzx_quantity: 1 }, ({ bring }) => bring('her'), ({ admit }) => admit('friend')],
    ['what was paid out to her', { pfl_upgrade_property: [11], pfl_take_fxzx_amount: 30 }, ({ withdraw }) => withdraw(29), ({ withdraw }) => withdraw(1)],
    ['certain goods', { pfl_upgrade_property: [12], pfl_buy_goods_id: [cake] }, ({ buy }) => [buy('her', 500), buy('friend', 5, cake)], ({ buy }) => buy('her', 5, cake)],
  ]
  // Agents have no condition for certain goods.
  test.each(cases.slice(0, 2 + client.tagList.length))('she rises by %s', async (_, conditions, nearly, last) => {
    await settings({})
    await off()
    // Saving is checked too, since conditions that were turned down would make the case fail for
    // the wrong reason.
    expect((await ask(conditions)).message).toBe('操作成功')
    const her = await family()
    await nearly(her)
    expect(await her.level()).toBe(usual!.pfl_name)
    await last(her)
    expect(await her.level()).toBe(first!.pfl_name)
    // Exactly one change is on record, from the usual level to the first, with mode 2 for one that
    // came about by itself.
    expect(await her.changes()).toMatchObject([{ mlr_after_name: usual!.pfl_name, mlr_before_name: first!.pfl_name, mlr_mode: 2 }])
  })

  test('an order that was undone counts no more, for nobody', async () => {
    await settings({})
    await ask({ pfl_upgrade_property: [1], pfl_order_amount: 100 })
    const her = await family()
    const undone = [her.buy('friend', 60), her.buy('her', 30)]
    // Had the 60 and the 30 still counted, the next 60 would make 150 and lift her. Without them
    // she has 60, and her own 40 bring her to exactly 100, which is enough.
    atTill((ledger) => undone.forEach(ledger.undo))
    her.buy('friend', 60)
    expect(await her.level()).toBe(usual!.pfl_name)
    her.buy('her', 40)
    expect(await her.level()).toBe(first!.pfl_name)
  })

  test('she rises to the highest level that she has reached, and never falls', async () => {
    await settings({})
    await ask({ pfl_upgrade_property: [5], pfl_self_order_amount: 10 })
    await set({ id: second!.id, pfl_status: 1, pfl_type: 1, pfl_upgrade_property: [5], pfl_self_order_amount: 50 })
    const her = await family()
    // 60 reaches both levels, 10 and 50. She goes straight to the second, and the first leaves no
    // entry in her history.
    const bill = her.buy('her', 60)
    expect(await her.level()).toBe(second!.pfl_name)
    atTill((ledger) => ledger.undo(bill))
    // With the 60 undone her figure is 20, enough for the first level only, yet she keeps the
    // second and no further change is written.
    her.buy('her', 20)
    expect(await her.level()).toBe(second!.pfl_name)
    expect(await her.changes()).toHaveLength(1)

    // With a pfc_level that is not above 0 nobody rises, though 60 would do.
    await settings({ pfc_level: -1 })
    const another = await family()
    another.buy('her', 60)
    expect(await another.level()).toBe(usual!.pfl_name)
  })

  test('where the store lets it wait, what counts is what stands then', async () => {
    await settings({ pfc_upgrade_method: 2 })
    await off()
    await ask({ pfl_upgrade_property: [5], pfl_self_order_amount: 50 })
    const [her, another] = [await family(), await family()]
    her.buy('her', 60)
    // Both families reach 50 at first, but this order is undone before the wait is over.
    const bill = another.buy('her', 60)
    const levels = async () => [await her.level(), await another.level()]
    expect(await levels()).toEqual([usual!.pfl_name, usual!.pfl_name])
    atTill((ledger) => ledger.undo(bill))
    // Two hours on, well past the hour's delay, what is waiting is worked off. Only then are the
    // figures read, so the undone order no longer helps.
    catchUp(db, now + 7200)
    expect(await levels()).toEqual([first!.pfl_name, usual!.pfl_name])

    const late = await family()
    late.buy('her', 60)
    // Switched off between the order and the test that waits for it.
    await settings({ pfc_level: -1 })
    catchUp(db, now + 7200)
    expect(await late.level()).toBe(usual!.pfl_name)
    // Tests that came to nothing are removed as well, so none is left to lift somebody once rising
    // is switched on again.
    expect(db.sql.get`SELECT count(*) count FROM level_tests`!.count).toBe(0)
  })
})
