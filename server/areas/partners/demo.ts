/*
 * Fills a demo shop with partners, their levels, applications and earnings. The form, the levels
 * and the staff partners come first in open, because join draws from the partners listed there and
 * everything looks up levels by name. As members join, some become partners and some are linked to
 * one. The history then adds fees, applications, the shareholders' dividends and withdrawals. Each
 * step sets desk.now before it writes, to place the records in the past.
 */
import { earnedOf } from '#shared/amount.ts'
import type { DividendBand, PartnerLevel } from '#store/partner.ts'
import { findRecord, recordsOf } from '../../kit/records.ts'
import { question } from '../afterSale/demo.ts'
import type { Demo, DemoShop } from '../demo.ts'
import { withdraw } from '../referral/demo.ts'
import type { DividendTerms } from './earning.ts'

/**
 * The history finds this form again by its table name.
 */
const form = {
  pff_form_name: '合伙人申请表', pff_table_name: 'partner_apply',
  field: [
    question('input', 'job', '从事行业', 0),
    question('checkbox', 'channels', '推广方式', 0, ['朋友圈', '社群', '线下活动']),
    question('textarea', 'reason', '申请理由', 0),
  ],
}

const band = (min: number, max: number, rate: number): DividendBand =>
  ({ ppc_type: 'staff', ppc_staff_min_amount: min, ppc_staff_max_amount: max, ppc_staff_proportion: rate })

/**
 * Defaults for every level; what a level states itself is spread over them.
 */
const conditions = {
  ppl_status: '1', ppl_upgrade_property: '1', ppl_all_member_quantity: '0', ppl_pay_member_quantity: '0', ppl_one_consume_full_amount: '0.00',
  ppl_one_recharge_full_amount: '0.00', ppl_member_pay_amount: '0', ppl_partner_amount: '0', ppl_partner_proportion: '0', levelBind: [],
}

/**
 * The bands of the third level meet at their limits, 2000 and 8000, and are numbered from 1. The
 * names serve as keys for levelId, so a renamed level must be renamed there too.
 */
const levels: Partial<PartnerLevel>[] = [
  { ppl_name: '茶友合伙人', ppl_type: '1', ppl_partner_proportion: '3' },
  { ppl_name: '金牌合伙人', ppl_type: '1', ppl_partner_proportion: '5', ppl_upgrade_property: '2', ppl_pay_amount: '998' },
  { ppl_name: '门店推广员', ppl_type: '2', ppl_all_member_quantity: '10', levelBind: [band(0, 2000, 1), band(2000, 8000, 1.5), band(8000, 999999, 2)].map((each, index) => ({ id: index + 1, ...each })) },
  { ppl_name: '创始股东', ppl_type: '3', ppl_partner_amount: '50000', ppl_partner_proportion: '2' },
]

/**
 * The years decide when a shareholder's term ends, and 0 gives one that is over already.
 */
const shareholders = [
  { name: '郑怀瑾', phone: '13900000018', years: 3 },
  { name: '司徒明远', phone: '13900000026', years: 1 },
  { name: '钟若兰', phone: '13900000034', years: 0 },
]

/**
 * Taken from the end of the list, so the last one goes to the last applicant.
 */
const applications = [
  { ppi_status: -2, answers: { job: '学生', channels: [], reason: '想赚零花钱' } },
  { ppi_status: -1, answers: { job: '瑜伽老师', channels: ['线下活动'], reason: '' } },
  { ppi_status: -1, answers: { job: '社区团购团长', channels: ['朋友圈', '社群'], reason: '小区里很多邻居爱喝茶，想推荐给大家。' } },
]

const day = 86400

/** All partners so far, by whom members who join may be brought. */
const earners = new WeakMap<DemoShop['db'], number[]>()

/**
 * The members of this object depend on their order: join fails without the list that open stores,
 * and history reads the partners that both have made.
 */
export const partners: Demo = {
  open({ db, desk, at, shared, ownTo, stores }) {
    desk.now = at(540, 9)
    const ppc_form_id = shared('form', form)
    for (const level of levels) shared('partnerLevel', { ...conditions, ...level })
    for (const store of stores) {
      ownTo(store, 'partnerSettings', { ppc_form_id, ppc_is_apply: '1', ppc_is_check: '1', ppc_is_bind: '1', ppc_cover_image: '', ppc_poster: '' })
      // The first two of the staff in each store become partners. They have no member behind them,
      // hence member_id 0.
      for (const { pru_name, pru_telephone } of recordsOf(db, 'staff', store).slice(0, 2)) {
        shared('partner', { ppi_type: 'staff', ppi_partner_name: pru_name, ppi_member_mobile: pru_telephone, ppi_level_id: levelId(db, '门店推广员'), member_id: 0, ppi_status: 1, ppi_form_id: 0 })
      }
    }
    // Stored once all staff partners exist, so that the first members to join have someone to be
    // brought by.
    earners.set(db, recordsOf(db, 'partner').map(({ id }) => id))
  },

  /** Some bring others, some are brought. The known members stay free for demonstrations. */
  join(shop, member) {
    const { db, desk, ledger, random } = shop
    const { card, status } = ledger.member(member)
    // Numbers shorter than 8 characters, such as 10002, are the known ones and are left alone.
    if (card.length < 8 || status !== 1) return
    // One draw decides: below 0.015 a partner of the higher level, below 0.05 one of the lower,
    // below 0.4 a member linked to a partner, and otherwise neither. A draw of 0.2, for instance,
    // gives a link.
    const fate = random()
    const partners = earners.get(db)!
    // The new partner joins the list, so members who come later can be linked to her.
    if (fate < 0.05) return void partners.push(addPartner(shop, member, { ppi_level_id: levelId(db, fate < 0.015 ? '金牌合伙人' : '茶友合伙人'), ppi_status: 1 }))
    const earner = partners[Math.floor(random() * partners.length)]!
    if (fate < 0.4) db.sql.run`INSERT INTO partner_links (partner, member, at) VALUES (${earner}, ${member}, ${desk.now})`
  },

  history(shop) {
    const { db, desk, at, known, members, ledger } = shop
    for (const { created_at, member_id } of recordsOf(db, 'partner', 0, { ppi_level_id: levelId(db, '金牌合伙人') })) {
      desk.now = created_at
      // Equals the ppl_pay_amount of that level, so the two must change together.
      ledger.book({ kind: 'partnerPay', member: ledger.member(member_id), payments: [{ key: 'wxPay', value: 998 }] })
    }
    // Collected after the joining, so that nobody who is a partner already applies again.
    const taken = new Set(recordsOf(db, 'partner').map(({ member_id }) => Number(member_id)))
    const free = members().filter((id) => !taken.has(id))
    const applicants = [...free.slice(0, 2), known('10002')]
    for (const [index, member] of applicants.entries()) {
      // Counts from the end: of three applicants the first gets index -3. With only two, the first
      // application is left out and 10002 still gets the last.
      const { answers, ppi_status } = applications.at(index - applicants.length)!
      // Three applicants get 7, 4 and 1 here, so the last one is the most recent.
      desk.now = at((applicants.length - index) * 3 - 2, 20)
      const ppi_form_id = shop.shared('filledForm', { form: recordsOf(db, 'form').find(({ pff_table_name }) => pff_table_name === form.pff_table_name)!.id, member, other: 0, answers })
      addPartner(shop, member, { ppi_level_id: levelId(db, '茶友合伙人'), ppi_status, ppi_form_id })
    }
    payShareholders(shop)
    // Staff and shareholders have member_id 0 and are filtered out, as a withdrawal here needs a
    // member.
    withdraw(shop, 'partner', recordsOf(db, 'partner').filter(({ member_id }) => member_id).map(({ id, member_id }) => ({ id, member: Number(member_id) })))
  },
}

/**
 * Relies on the level being there, so open must have made the levels before.
 */
const levelId = (db: DemoShop['db'], name: string) => recordsOf(db, 'partnerLevel', 0, { ppl_name: name })[0]!.id

/**
 * The given fields come last and so can replace the form id of 0.
 */
function addPartner({ db, shared }: DemoShop, member: number, partner: object) {
  const { called, phone } = db.sql.get`SELECT called, phone FROM members WHERE id = ${member}`!
  return shared('partner', { ppi_type: 'member', ppi_partner_name: String(called), ppi_member_mobile: String(phone), member_id: member, ppi_form_id: 0, ...partner })
}

/** The largest bills have given them their part. */
function payShareholders({ db, desk, at, shared, ledger }: DemoShop) {
  const level = findRecord(db, 'partnerLevel', levelId(db, '创始股东'))!
  const terms: DividendTerms = { rate: Number(level.ppl_partner_proportion), level: level.ppl_name }
  for (const { name, phone, years } of shareholders) {
    // Three years give 3 * 365 - 20 = 1075 days from at(0, 0), and none gives 20 days before it.
    const ends = at(0, 0) + (years * 365 - 20) * day
    desk.now = at(400, 10)
    const earner = shared('partner', {
      ppi_type: 'partner', ppi_partner_name: name, ppi_member_mobile: phone, ppi_level_id: level.id, member_id: 0, ppi_status: 1, ppi_form_id: 0,
      ppi_partner_end_time: ends, ppi_member_proportion: '0.00',
    })
    // Amounts are stored in hundredths, so 12345 becomes 123.45. Only bills from before the end of
    // the term count, the six largest for each shareholder.
    for (const { id, member, real, time } of db.sql.all`SELECT id, member, real / 100.0 real, at time FROM bills WHERE kind = 'consume' AND state = 1 AND at < ${ends} ORDER BY real DESC LIMIT 6`) {
      // Each share is earned at the time of its bill, not at the time the shareholder was entered.
      desk.now = Number(time)
      ledger.earn({ scheme: 'partner', earner, member: member ? Number(member) : undefined, document: Number(id), base: Number(real), amount: earnedOf(Number(real), terms.rate), due: desk.now, data: terms })
    }
  }
}
