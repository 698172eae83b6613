/*
 * Serves card reading, the member list, and the reading, saving and deleting of members. A save
 * with an id goes to changeMember, one without to openCard; both write through saveMember and give
 * back an id, by which the tags are then set and the answer is read afresh. A level is never
 * changed by a plain save but by the functions of the levels. Opening a card can rest on an
 * earlier payment, whose booking carries the package as it was sold.
 */
import { NEVER } from '#shared/time.ts'
import * as components from '#store/components.ts'
import type { Printable } from '#store/invoice.ts'
import * as memberList from '#store/memberList.ts'
import { memberCard, whyUnusable } from '../../checkout/customers.ts'
import { printable } from '../../checkout/receipt.ts'
import { paidSale } from '../../checkout/sale.ts'
import { reply, serve, type Context } from '../../http/serve.ts'
import { ids, text, whole } from '../../kit/input.ts'
import { findRecord, type Fields } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { declareSettings, figure, onOff, setting, words } from '../../kit/settings.ts'
import { levelWith, promote, setLevel } from '../levels/levels.ts'
import { openingWith, type Opening } from '../openings/openings.ts'
import { eraseMember, findMember, listMembers, saveMember } from './members.ts'
import { setTags } from './tags.ts'

declareSettings({
  member_level_defaultPassword: words('305172', 20, '默认密码'),
  member_level_defaultMobile: onOff(),
  member_level_cardNumberLength: figure('11', { max: 20 }),
  member_level_cardNumberPrefix: words('', 10, '卡号前缀'),
  member_level_cardNumberSuffix: words('', 10, '卡号后缀'),
})

// An id, if given, wins over the number in findMember, which also leaves out members with status
// 0.
serve(components.cardReader, ({ card_number, id, scenes }, { db, now }) => {
  const row = findMember(db, { card_number, id }) ?? refuse('未找到该会员，请核对卡号或手机号')
  // The page about the member herself is where such a card is put in order again.
  const reason = text(scenes) !== 'info' && whyUnusable({ status: row.status, ends: row.ends }, now)
  if (reason) refuse(reason, components.CARD_REFUSED)
  return reply(200, '读卡成功', memberCard(db, row, now))
})

serve(memberList.getListData, (filter, { db, now }) => listMembers(db, filter, now))

// Without an id findMember has no number to fall back on, so the request ends in the refusal.
serve(memberList.getItemData, (id, { db, now }) => memberCard(db, findMember(db, { id }) ?? refuse('会员不存在'), now))

serve(memberList.setData, (fields, context) => {
  const { db, now } = context
  const { id, receipt }: Saved = whole(fields.id) ? { id: changeMember(fields, context) } : openCard(fields, context)
  // An empty array still counts as given and clears her tags; only a field left out keeps them.
  if (fields.memberTagData) setTags(db, id, fields.memberTagData)
  // Read again, since the level, the bill and the tags may have changed her after the save.
  // Without a receipt the spread adds nothing.
  return { ...memberCard(db, findMember(db, { id }) ?? refuse('会员不存在'), now), ...receipt }
})

/**
 * What both ways of saving give back. Only openCard fills in a receipt, when the sale asked for
 * printing.
 */
interface Saved {
  id: number
  receipt?: Printable
}

/**
 * Checks the input against the stored row, saves the plain fields, and moves the level last.
 * Fields that weren't sent fall back on the stored ones in the checks.
 */
function changeMember(fields: memberList.MemberChange, context: Context) {
  const { db, store, now } = context
  const before = findMember(db, fields) ?? refuse('会员不存在')
  const id = Number(before.id)
  const status = Number(text(fields.mem_memberStatus ?? before.status))
  // A status that stays the same passes, whatever it is: a member at -1 can be edited without
  // being activated.
  if (status !== before.status && ![1, 2, 3].includes(status)) refuse('没有这种会员状态')
  // A member who has a card number can't lose it, but one who never had any can be saved without.
  if (before.card && !text(fields.mem_memberCardNum ?? before.card)) {
    refuse(setting(db, store, 'member_level_defaultMobile') === '1' ? '请输入手机号' : '请输入卡号')
  }
  // A nickname that wasn't sent counts as '-' and passes. One sent empty needs a real name, either
  // sent or stored.
  if (!text(fields.mem_memberName ?? '-') && !text(fields.mem_memberRealName ?? before.real_name)) refuse('请输入昵称')
  // These three come after the spread and so override what the page sent. The level stays as it
  // was for the step below, and a new end counts only with 'postpone'.
  saveMember(db, id, {
    ...checked(fields, before.phone),
    mem_memberStatus: status,
    membercardlevel_id: before.level,
    mem_specifiedEndTime: fields.changeOperate === 'postpone' ? extendedTo(fields, now) : before.ends,
  }, context)

  const level = whole(fields.membercardlevel_id) || before.level
  // Activation applies the level even where it is the one she has already.
  const activated = before.status === -1 && status === 1
  if (level && (activated || level !== before.level)) {
    const change = fields.changeOperate === 'upgrade' ? promote : setLevel
    change(context, id, findRecord(db, 'memberLevel', level) ?? refuse('该级别不存在或已被删除'))
  }
  return id
}

/** Numbers that are no mobile numbers may come from elsewhere, and then stay. */
function checked({ birthday, ...fields }: memberList.MemberChange, knownPhone: unknown = null) {
  // The number she has already isn't checked again, and an empty one passes. A new one such as
  // 12345678901 is refused, because its second digit must be 3 to 9.
  const phone = text(fields.mem_memberMobile)
  if (phone && phone !== knownPhone && !/^1[3-9]\d{9}$/.test(phone)) refuse('请填写正确的手机号')
  // '1990-05-01' becomes '1990', '05' and '01'. Anything else adds no parts, so saveMember leaves
  // the stored birthday alone.
  const [, mem_memberBirthdayYear, mem_memberBirthdayMonth, mem_memberBirthdayDay] = /^(\d{4})-(\d\d)-(\d\d)$/.exec(text(birthday)) ?? []
  return mem_memberBirthdayYear ? { ...fields, mem_memberBirthdayYear, mem_memberBirthdayMonth, mem_memberBirthdayDay } : fields
}

function extendedTo({ mem_specifiedEndTime }: memberList.MemberChange, now: number) {
  // An end equal to now is refused as well, and one beyond NEVER is cut down to it.
  const end = whole(mem_specifiedEndTime)
  return end > now ? Math.min(end, NEVER) : refuse('到期时间已过，请选择以后的时间')
}

/** Opens a card, with the package that the new member has chosen and, where it has a price, paid for. */
function openCard(fields: memberList.MemberChange, context: Context): Saved {
  const { db, now, ledger } = context
  const { packageInfo, payInfo } = fields.paidregPayInfo ?? {}
  const paid = payInfo && paidSale(context, payInfo, 'paidreg')
  const receiptOf = (bill: number) => paid?.print ? printable(context, bill) : undefined
  // A payment that has been billed already opens no second card: the request is answered with the
  // member of that bill.
  if (paid?.billed) return { id: openedWith(paid.billed, fields, context), receipt: receiptOf(paid.billed) }
  // After a payment the opening comes from the booking, so later changes to the package don't
  // touch what was sold. Without one it is worked out now.
  const opening: Opening | undefined = paid ? (paid.booking.data as Fields).opening : packageInfo && openingWith(db, packageInfo.id, now)
  if (!paid && opening?.due) refuse('该开卡套餐需要先付款')

  if (!text(fields.mem_memberCardNum)) refuse('请输入卡号')
  if (!text(fields.mem_memberName)) refuse('请输入昵称')
  // The level of the package goes before the one chosen on the page.
  const { id: membercardlevel_id, ends: mem_specifiedEndTime } = opening?.level ?? levelWith(db, fields.membercardlevel_id, now) ?? refuse('请选择等级')
  const id = saveMember(db, undefined, { ...checked(fields), mem_memberStatus: 1, membercardlevel_id, mem_specifiedEndTime }, context)
  // The member must be saved first, as the bill needs her. The gifts come after the booking, so
  // their data replaces the opening kept there. Without a package nothing is booked.
  const bill = opening && ledger.book({ kind: 'Paidreg', ...paid?.booking, ...opening.gifts, member: ledger.member(id) })
  return { id, receipt: bill && receiptOf(bill.id) }
}

/** The member whose card a bill has opened already. A cashier who never got the answer may have begun with another one. */
function openedWith(bill: number, { mem_memberCardNum }: memberList.MemberChange, { db }: Context) {
  // The same card number means a repeated request, which gets the same answer. Another number is
  // refused, with the id of the member who has the card.
  const { member, card, name } = db.sql.get`SELECT member, card, name FROM bills WHERE id = ${bill}`!
  return card === text(mem_memberCardNum) ? Number(member) : refuse(`这笔收款已为会员【${name}】开卡`, memberList.ALREADY_OPENED, { id: member })
}

/** Only those who can no longer be looked at are deleted for good. */
serve(memberList.delData, (payload, { db }) => {
  // Ids that find nobody, such as members erased before, are passed over silently.
  for (const id of ids(payload)) {
    const member = findMember(db, { id })
    if (member?.listed === 1) refuse('请先将会员移到回收站，再彻底删除')
    if (member) eraseMember(db, id)
  }
})
