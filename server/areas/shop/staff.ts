/*
 * Both positions and staff are declared to servePlain, which gets their calls, filters, defaults
 * and required fields. The link between them is a staff record's position_id: it blocks deletion
 * in one declaration and is resolved for display in the other.
 */
import * as reward from '#store/reward.ts'
import { servePlain } from '../../http/plainRecords.ts'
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
  // Gives false for a position without staff, so there is no refusal text.
  kept: ({ id }, { db }) => hasRecord(db, 'staff', { position_id: id }) && '该职位下还有员工，不能删除',
})

servePlain({
  kind: 'staff',
  list: reward.getUser, read: reward.getUserItem, save: reward.setUserData,
  ownByStore: true,
  filters: { name: ['pru_name', 'pru_telephone'], position_id: 'position_id', selectStoreData: false },
  pictures: { pru_avatar: 'coverImage' },
  blank: { pru_status: '1' },
  needs: { pru_name: '请填写员工姓名' },
  show: ({ position_id }, { db }) => ({ position: findRecord(db, 'position', position_id) }),
})
