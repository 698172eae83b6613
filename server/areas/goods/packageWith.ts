import type { Database } from '../../kit/database.ts'
import { recordsOf } from '../../kit/records.ts'

/** The name of a package, whether of goods, uses or minutes, that holds goods or just one of their specifications. */
export function packageWith(db: Database, goods: number, specification?: number) {
  const isMeant = (id: unknown, line: unknown) => Number(id) === goods && (specification === undefined || Number(line) === specification)
  const ofGoods = db.sql.get`SELECT name FROM package_parts JOIN goods ON goods.id = package
    WHERE package_parts.goods = ${goods} AND specification = coalesce(${specification ?? null}, specification)`
  return ofGoods ? String(ofGoods.name)
    : recordsOf(db, 'countPackage').find(({ rechargeDetail = [] }) => rechargeDetail.some((line) => isMeant(line.goods_id, line.spe_id)))?.grp_name
      ?? recordsOf(db, 'timePackage').find(({ detail = [] }) => detail.some((line) => isMeant(line.tgd_goods_id, line.tgd_spe_id)))?.gtg_name
}
