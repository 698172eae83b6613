/*
 * Serves the depots of a store as plain records, with the rules on when one may be closed or
 * deleted, and the accounts that can be bound to one. What lies in a depot is worked out from the
 * stock at each reading and is not saved with it.
 */
import * as erpDepot from '#store/erpDepot.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import type { Database } from '../../kit/database.ts'
import { list, text } from '../../kit/input.ts'
import { usualDepot } from '../../ledger/stock.ts'

/** What lies in a depot, in a few words. */
function contentsOf({ sql }: Database, depot: number) {
  // An aggregate without GROUP BY gives one row even for an empty depot, hence the `!`. The name
  // is then NULL and the result an empty string, which `kept` takes as nothing there.
  const { name, kinds } = sql.get`SELECT min(name) name, count(DISTINCT goods) kinds FROM stock JOIN goods ON goods.id = goods WHERE depot = ${depot} AND quantity > 0`!
  return Number(kinds) > 1 ? `${name}等${kinds}种商品` : String(name ?? '')
}

const depots = servePlain({
  kind: 'depot',
  ownByStore: true,
  list: erpDepot.getListData, all: erpDepot.getAllData, read: erpDepot.getItemData, remove: erpDepot.delAll,
  filters: { text: ['ed_name'] },
  on: ['ed_status', '1'],
  blank: { ed_status: 1 },
  needs: { ed_code: '请输入正确的编号', ed_name: '请填写名称', ed_place: '请填写位置', ed_bind_user: '请选择操作员' },
  show: ({ id }, { db }) => ({ ed_contents: contentsOf(db, id) }),
  // A new depot has no id yet, so it cannot be the usual one and skips the last check.
  wrong({ id, ed_name, ed_status }, { db, store }) {
    if (!['1', '2'].includes(String(ed_status))) return '请选择状态'
    return Boolean(id) && Number(ed_status) === 2 && id === usualDepot(db, store) && `零售从${ed_name}出库，不能关闭，请先另设零售默认仓`
  },
  kept({ id, ed_name }, { db }) {
    const contents = contentsOf(db, id)
    if (contents) return `${ed_name}里还有${contents}，不能删除`
    // Even with nothing left in it, a depot stays while a stock row or a document line names it,
    // as source or as target.
    const known = db.sql.get`SELECT 1 FROM stock WHERE depot = ${id} UNION ALL SELECT 1 FROM lines WHERE depot = ${id} OR target = ${id} LIMIT 1`
    return known !== undefined && `${ed_name}有出入库记录，不能删除，可以改为关闭`
  },
})

// Takes out `ed_contents`, which `show` computes. The users become one string, so 3 and 5 are kept
// as "3,5"; when none were sent, the field is left out instead of being emptied.
serve(erpDepot.setData, ({ ed_bind_user: users, ed_contents: _, ...depot }, context) =>
  depots.save({ ...depot, ...(users !== undefined && { ed_bind_user: list(users).map((user) => text(user)).join() }) }, context))

serve(erpDepot.getUserAllData, (_, { db, store }) =>
  db.sql.all`SELECT id, name FROM accounts WHERE ${store} IN (SELECT value FROM json_each(stores)) ORDER BY id`.map(({ id, name }) => ({ id: Number(id), username: String(name) })))
