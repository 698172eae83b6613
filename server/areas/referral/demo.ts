/*
 * Fills the demonstration shop with data for each referral scheme. Opening sets up settings,
 * levels, packages and goods; joining may place a member under a parent and admit her; the history
 * then adds applications, promotions and withdrawals at past moments, by moving desk.now. Earnings
 * that are due have to be credited first, because promotions and withdrawals pick their people by
 * credited earnings.
 */
import { changeRecord, findRecord, recordsOf, type Stored } from '../../kit/records.ts'
import { earningsOf, type Earning } from '../../ledger/earnings.ts'
import { question } from '../afterSale/demo.ts'
import type { Demo, DemoShop } from '../demo.ts'
import { bind } from './commission.ts'
import { admit, applied, cancelled, changeLevel, personOf, refused } from './people.ts'
import { schemes, type Scheme } from './schemes.ts'
import { dissolve } from './tree.ts'
import { decide } from './withdrawals.ts'

/**
 * apply finds the form again by its pff_table_name, so that value has to stay the same in both
 * places.
 */
const application = {
  pff_form_name: '推广申请', pff_table_name: 'promoter',
  field: [
    question('input', 'wechat', '微信号', 1),
    question('select', 'channel', '主要推广渠道', 1, ['朋友圈', '社区团购', '公司同事', '短视频']),
    question('textarea', 'reason', '申请理由', 0),
  ],
}
/**
 * The keys are the names of the questions above, and each channel is one of the options offered
 * there. apply uses the three in turn.
 */
const answers = [
  { wechat: 'chayou_xiaoyu', channel: '朋友圈', reason: '喝了三年，想推荐给朋友。' },
  { wechat: 'banrixian88', channel: '社区团购', reason: '我是三个小区的团长，每周可以组织一次下午茶团购。' },
  { wechat: 'nangua-2020', channel: '公司同事', reason: '' },
]

const needs = { pfl_type: 1, pfl_status: 1, pfl_upgrade_property: [11, 1], pfl_take_fxzx_amount: '200' }

export const referral: Demo = {
  open(shop) {
    const { shared, ownTo, picture, stores, wares } = shop
    const form = shared('form', application)
    const [cover, poster] = [picture('lotus', '#8fb573', '#5d8f45'), picture('house', '#b98a72', '#7f4f3a')]
    // The first store lets buyers earn by their own purchases and credits at once; in the others
    // earnings wait seven days.
    for (const { scheme } of schemes) {
      for (const store of stores) {
        ownTo(store, `${scheme}Settings`, {
          pfc_level: 3, pfc_one_name: '一级', pfc_two_name: '二级', pfc_three_name: '三级', pfc_form_id: form, pfc_is_check: -1, pfc_upgrade_method: 1, pfc_in_buy_status: store === stores[0] ? 1 : -1,
          pfc_settlement_mode: store === stores[0] ? 1 : 2, pfc_settlement_days: '7', pfc_cover_image: String(cover), pfc_poster: String(poster),
        })
      }
    }

    // After weight and name come the percentages for tiers one, two and three. The weight also
    // sets the order amount asked for: 0, 1000 and 2000.
    for (const [weight, pfl_name, one, two, three] of [[0, '见习分销商', 5, 2, 1], [1, '银牌分销商', 8, 3, 1.5], [2, '金牌分销商', 12, 5, 2]] as const) {
      shared('fxzxLevel', {
        ...needs, pfl_name, pfl_weights: weight, pfl_order_amount: 1000 * weight, pfl_one_fxzx_proportion: one, pfl_two_fxzx_proportion: two, pfl_three_fxzx_proportion: three,
      })
    }
    const packages = ([['拉新奖励', 2, 0], ['首单奖励', 5, 3], ['消费返佣', 0, 4], ['间接返佣', 0, 1]] as const).map(([pmp_name, pmp_fxzx_amount, pmp_fxzx_proportion], pmp_sort) =>
      shared('benefitPackage', { pmp_sort, pmp_name, pmp_fxzx_amount, pmp_fxzx_proportion, pmp_give_balance: 0, pmp_give_integral: 0 }))
    // The names follow the order of the list above; a package moved there would change what the
    // levels below hold.
    const [binding, first, direct, indirect] = packages as [number, number, number, number]
    // Higher levels bring more: a first purchase of 100 earns the nearest agent 5 + 3 = 8 at
    // weight 0, but 5 + 3 + 4 = 12 above that.
    for (const [weight, pfl_name] of ['茶友', '茶友领队', '茶友会长'].entries()) {
      shared('marketLevel', {
        ...needs, pfl_name, pfl_weights: weight, pfl_order_amount: 2000 * weight,
        oneBindPackageData: [binding], oneFirstConsumePackageData: weight ? [first, direct] : [first], oneConsumePackageData: [direct],
        twoConsumePackageData: [indirect], threeConsumePackageData: weight ? [indirect] : [],
      })
    }

    // Several wares can belong to the same goods; keyed by goods, the last of them stands for all,
    // so each gets one record.
    const offered = [...new Map(wares.filter(({ type }) => type !== '鲜茶饮').map((ware) => [ware.goods, ware])).values()]
    for (const { goods, type, name } of offered) {
      // Tea leaves carry commissions of their own, other goods go by the level. For the nearest
      // distributor that is 8, 10 or 12 for each piece by weight, so three pieces at weight 1
      // bring 30; the tiers above get 3 and 1 percent.
      const own = type === '茶叶'
      shared('fxzxGoods', {
        fgs_goods_id: goods, fgs_is_fxzx: name === '九制话梅' ? -1 : 1, fgs_amount_type: own ? 2 : 1,
        commissions: !own ? [] : recordsOf(shop.db, 'fxzxLevel').map(({ id, pfl_weights }) => ({
          fgm_level_id: id, fgm_one_fxzx_type: 2, fgm_two_fxzx_type: 1, fgm_three_fxzx_type: 1,
          fgm_one_amount: 8 + 2 * Number(pfl_weights), fgm_two_amount: '', fgm_three_amount: '', fgm_one_proportion: '', fgm_two_proportion: 3, fgm_three_proportion: 1,
        })),
      })
    }
  },

  join({ db, desk, ledger, random }, member) {
    const { card, status } = ledger.member(member)
    // Those whom demonstrations and tests know can still become anything.
    if (card.length < 8 || status !== 1) return
    for (const { scheme } of schemes) {
      // Parents come from the thirty latest records of the scheme, which keeps the tree growing
      // downwards instead of hanging everybody under the first few.
      const latest = db.sql.all`SELECT data ->> 'pfm_member_id' member FROM records WHERE kind = ${`${scheme}Member`} AND store = 0 ORDER BY id DESC LIMIT 30`
      const parent = latest[Math.floor(random() * latest.length)]
      if (parent && random() < 0.7) bind(scheme, member, Number(parent.member), { ...desk, db, ledger })
      // Without anybody to choose from she is admitted for certain, so that later members find a
      // parent. Admitting comes after the draw, so a record made here can't be drawn as her own
      // parent.
      if (!parent || random() < 0.2) admit(db, scheme, { member }, desk.now)
    }
  },

  history(shop) {
    const { db, desk } = shop
    // Kept because the steps below move desk.now into the past; it is put back before the gifts
    // are set up.
    const now = desk.now
    // earnersIn counts state 2 alone, so this has to run before promote and withdraw.
    db.sql.run`UPDATE earnings SET state = 2 WHERE state = 1 AND due <= ${now}`
    for (const { scheme } of schemes) {
      apply(shop, scheme)
      promote(shop, scheme)
      withdraw(shop, scheme, earnersIn(db, scheme).map(({ id, pfm_member_id }) => ({ id, member: Number(pfm_member_id) })))
    }
    desk.now = now
    giveGifts(shop)
  },
}

/** Some members want to take part; not all may, or still do. */
function apply({ db, desk, at, shared, members }: DemoShop, scheme: Scheme) {
  const kind = `${scheme}Member` as const
  const form = recordsOf(db, 'form').find(({ pff_table_name }) => pff_table_name === application.pff_table_name)!.id
  // Up to seven of the first hundred members who have no record in this scheme yet.
  const others = members().slice(0, 100).filter((member) => !personOf(db, scheme, member)).slice(0, 7)
  for (const [index, member] of others.entries()) {
    desk.now = at(1 + index, 14)
    const filled = shared('filledForm', { form, member, other: 0, answers: answers[index % answers.length]! })
    // Of seven, those at index 2 and 5 are refused and five still wait.
    shared(kind, { pfm_member_id: member, pfm_level_id: '', pfm_weights: index % 3 === 2 ? refused : applied, pfm_form_id: form, filled, pfm_apply_time: desk.now, pfm_become_time: 0 })
  }
  // Passes over the first five who take part and picks the last of the rest; with five or fewer
  // nobody is cancelled.
  const [last] = recordsOf(db, kind, 0, { pfm_weights: 0 }).slice(5).reverse()
  if (!last) return
  changeRecord(db, kind, { id: last.id, pfm_weights: cancelled })
  dissolve(db, scheme, Number(last.pfm_member_id))
}

/** Those who have earned most. */
const earnersIn = (db: DemoShop['db'], scheme: Scheme): Stored<'fxzxMember'>[] => db.sql.all`SELECT earner FROM earnings
  WHERE scheme = ${scheme} AND state = 2 GROUP BY earner ORDER BY sum(amount) DESC LIMIT 8`.map(({ earner }) => findRecord(db, `${scheme}Member`, earner)!)

/** Some were promoted before they had reached what their level asks for. */
function promote({ db, at }: DemoShop, scheme: Scheme) {
  // Relies on the levels coming back in the order in which open made them.
  const [lowest, silver, gold] = recordsOf(db, `${scheme}Level`)
  for (const [index, person] of earnersIn(db, scheme).filter(({ pfm_level_id }) => pfm_level_id === lowest!.id).slice(0, 6).entries()) {
    changeLevel(db, scheme, person, silver!.id, at(9, 10))
    // The first two rise twice. person still holds the old level, so the copy says silver before
    // the step to gold.
    if (index < 2) changeLevel(db, scheme, { ...person, pfm_level_id: silver!.id }, gold!.id, at(4, 16))
  }
}

/** Requests in every state, for every way to be paid. */
export function withdraw({ db, desk, ledger, at }: DemoShop, scheme: Earning['scheme'], earners: { id: number; member: number }[]) {
  const people = earners.slice(0, 8)
  // Four states by three ways make twelve requests; with eight people, the ninth request goes to
  // the first person again.
  const requests = [1, 2, 3, 4].flatMap((state) => (['balance', 'wxpay', 'alipay'] as const).map((way) => ({ state, way })))
  for (const [index, { state, way }] of requests.entries()) {
    const person = people[index % people.length]
    // A third, rounded down: 10 available gives 3, and less than 3 gives 0, which is skipped.
    const amount = person ? Math.floor(earningsOf(db, scheme, person.id).available / 3) : 0
    if (!amount) continue
    const member = ledger.member(person!.member)
    const data = way === 'alipay' ? { name: member.name, account: `199****${String(member.id).padStart(4, '0')}` } : {}
    desk.now = at(6, 10) + index * 900
    const id = ledger.askFor({ scheme, earner: person!.id, member: member.id, amount, way, data })
    // Also moves desk.now, so that the decision and whatever uses the desk agree on the time.
    // Requests lie 900 seconds apart.
    const decideAt = (daysAgo: number, to: number) => decide(id, to, { db, ledger, store: desk.store, now: desk.now = at(daysAgo, 11) + index * 900 })
    // State 1 stays as asked, 2 and 4 are reached in one step, and 3 only by way of 2.
    if (state > 1) decideAt(4, state === 4 ? 4 : 2)
    if (state === 3) decideAt(2, 3)
  }
}

/** What packages hold beside money is only given from now on. */
function giveGifts({ db, shared, coupons }: DemoShop) {
  // The second package made in open, the one for a first purchase.
  const [, first] = recordsOf(db, 'benefitPackage')
  changeRecord(db, 'benefitPackage', { id: first!.id, pmp_give_integral: 20 })
  const welcome = shared('benefitPackage', { pmp_sort: 4, pmp_name: '新人见面礼', pmp_fxzx_amount: 0, pmp_fxzx_proportion: 0, pmp_give_balance: 0, pmp_give_integral: 50, coupon: [{ id: coupons[0]! }] })
  // reward gives these packages to a member newly bound, by the level of the nearest agent who
  // earns by her.
  for (const { id } of recordsOf(db, 'marketLevel')) changeRecord(db, 'marketLevel', { id, newBindPackageData: [welcome] })
}
