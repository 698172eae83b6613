import * as erpDepot from '#store/erpDepot.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { list, text } from '../../kit/input.ts'

const depots = servePlain({
  kind: 'depot',
  ownByStore: true,
  list: erpDepot.getListData, all: erpDepot.getAllData, read: erpDepot.getItemData, remove: erpDepot.delAll,
  filters: { text: ['ed_name'] },
  on: ['ed_status', '1'],
  blank: { ed_status: 1 },
  needs: { ed_code: '请输入正确的编号', ed_name: '请填写名称', ed_place: '请填写位置', ed_bind_user: '请选择操作员' },
  wrong: ({ ed_status }) => !['1', '2'].includes(String(ed_status)) && '请选择状态',
  kept({ id, ed_name }, { db }) {
    const held: Row | undefined = db.sql.get`SELECT name FROM stock JOIN goods ON goods.id = goods WHERE depot = ${id} AND quantity > 0 LIMIT 1`
    if (held) return `${ed_name}里还有${held.name}，不能删除`
    const known = db.sql.get`SELECT 1 FROM stock WHERE depot = ${id} UNION ALL SELECT 1 FROM lines WHERE depot = ${id} OR target = ${id} LIMIT 1`
    return known !== undefined && `${ed_name}有出入库记录，不能删除，可以改为关闭`
  },
})

serve(erpDepot.setData, ({ ed_bind_user: users, ...depot }, context) =>
  depots.save({ ...depot, ...(users !== undefined && { ed_bind_user: list(users).map((user) => text(user)).join() }) }, context))

serve(erpDepot.getUserAllData, (_, { db, store }) =>
  db.sql.all`SELECT id, name FROM accounts WHERE ${store} IN (SELECT value FROM json_each(stores)) ORDER BY id`.map(({ id, name }) => ({ id: Number(id), username: String(name) })))
