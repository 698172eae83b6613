/*
 * Registers positions and staff as plain records and keeps the link between them sound: staff can
 * only be saved with a position that exists, and a position stays for as long as someone holds it.
 * Staff belong to a store, positions are not marked so. Saving staff is registered apart from the
 * other operations, because a page sends back more than the record holds.
 */
import { formatAmount } from '#shared/amount.ts'
import * as reward from '#store/reward.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import { text, whole } from '../../kit/input.ts'
import { findRecord, hasRecord } from '../../kit/records.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    position: reward.Position
    staff: reward.Staff
  }
}

servePlain({
  kind: 'position',
  list: reward.getPositionData, all: reward.getAllPositionData, read: reward.getPositionItem, save: reward.setPositionData, remove: reward.delPositionData,
  filters: { name: ['prp_name'] },
  blank: { prp_status: '1' },
  needs: { prp_name: '请填写职位名称' },
  numbers: ['prp_open_card_reward', 'prp_consume_reward'],
  // The check gives false when all is well and the message otherwise; 100 itself still passes.
  wrong: ({ prp_consume_reward }) => formatAmount(prp_consume_reward) > 100 && '消费分红百分比不能超过100',
  kept: ({ id }, { db }) => hasRecord(db, 'staff', { position_id: id }) && '该职位下还有员工，不能删除',
})

export const staff = servePlain({
  kind: 'staff',
  list: reward.getUser, read: reward.getUserItem, remove: reward.delUserData,
  ownByStore: true,
  filters: { name: ['pru_name', 'pru_telephone'], position_id: 'position_id', selectStoreData: false },
  pictures: { pru_avatar: 'coverImage' },
  blank: { pru_status: '1' },
  needs: { pru_name: '请填写员工姓名', pru_telephone: '请填写员工电话' },
  // The telephone is checked first, as eleven digits from 13 to 19 or as an area code with seven
  // or eight digits, such as 010-12345678. The position is looked up only if its number is above
  // 0, so staff may have none.
  wrong: ({ pru_telephone, position_id }, { db }) =>
    !/^(1[3-9]\d{9}|0\d{2,3}-?\d{7,8})$/.test(text(pru_telephone)) ? '联系电话不正确'
    : whole(position_id) > 0 && !findRecord(db, 'position', position_id) && '职位不存在或已被删除',
  // Earnings point at staff by id, so one row is enough to keep the record.
  kept: ({ id }, { db }) => Boolean(db.sql.get`SELECT 1 FROM earnings WHERE earner = ${id} LIMIT 1`) && '该员工已有绩效，不能删除，可以改为关闭',
  show: ({ position_id, pru_member_id, pru_user_id }, { db }) => ({
    position: findRecord(db, 'position', position_id),
    member: db.sql.get`SELECT called mem_memberName FROM members WHERE id = ${whole(pru_member_id)} AND status <> 0` as reward.Staff['member'],
    user: db.sql.get`SELECT username FROM accounts WHERE id = ${whole(pru_user_id)}` as reward.Staff['user'],
  }),
})

// What `show` added for the page is taken off here, or it would be saved with the record.
serve(reward.setUserData, ({ position: _, member: __, user: ___, ...sent }, context) => staff.save(sent, context))

serve(reward.getUserList, (query, context) => staff.page(query, { name: ['pru_name', 'pru_telephone'], position_id: 'position_id' }, context))

/** Who may sign in to this store. */
serve(reward.getUserDataLists, ({ name }, { db, store }) =>
  db.sql.all`SELECT accounts.id, username, coalesce(phone, '') mobile FROM accounts LEFT JOIN members ON members.id = member
    WHERE ${store} IN (SELECT value FROM json_each(stores)) AND instr(lower(username || ' ' || coalesce(phone, '')), lower(${text(name)})) ORDER BY accounts.id` as unknown as reward.Account[])
