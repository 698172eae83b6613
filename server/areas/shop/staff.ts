import * as reward from '#store/reward.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { findRecord } from '../../kit/records.ts'

servePlain({
  kind: 'position',
  list: reward.getPositionData, all: reward.getAllPositionData, read: reward.getPositionItem, save: reward.setPositionData, remove: reward.delPositionData,
  search: ['prp_name'],
  blank: { prp_status: '1' },
  needs: { prp_name: '请填写职位名称' },
  numbers: ['prp_open_card_reward', 'prp_consume_reward'],
  kept: ({ id }, { db }) => Boolean(db.sql.get`SELECT 1 FROM records WHERE kind = 'staff' AND CAST(data ->> 'position_id' AS INTEGER) = ${id}`) && '该职位下还有员工，不能删除',
})

servePlain({
  kind: 'staff',
  list: reward.getUser, read: reward.getUserItem, save: reward.setUserData,
  ownByStore: true,
  search: ['pru_name', 'pru_telephone'],
  filters: { position_id: 'position_id' },
  pictures: { pru_avatar: 'coverImage' },
  blank: { pru_status: '1' },
  needs: { pru_name: '请填写员工姓名' },
  show: ({ position_id }, { db }) => ({ position: findRecord(db, 'position', position_id) }),
})
