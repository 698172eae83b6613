/*
 * Answers the calls of the home page: figures of members and income, the account's stores, and its
 * quick menu, which is read and saved as part of the account's `extend` data.
 */
import { formatAmount } from '#shared/amount.ts'
import * as commonHome from '#store/commonHome.ts'
import { serve } from '../../http/serve.ts'
import { records, text } from '../../kit/input.ts'
import { refuse } from '../../kit/refuse.ts'
import { readStore } from '../../kit/stores.ts'
import { startOfDay } from '../../kit/times.ts'
import { incomeOf, sumsOf } from '../reports/sums.ts'
import { quickMenuOf } from './signIn.ts'

serve(commonHome.getIndexCount, (_, { db, store, now }) => {
  const today = startOfDay(now)
  // Members belong to all stores, as in the list of them.
  const members = db.sql.get`SELECT count(*) count, count(*) FILTER (WHERE created >= ${today}) today, total(money) money, total(points) points
    FROM members WHERE status IN (1, 3)`!
  // Stepping back by 1 from the start of today lands in yesterday, whatever that day's length. The
  // second range ends just after `now`, so that this moment still belongs to it.
  const [yesterdayIncome, todayIncome] = sumsOf(db, [{ start: startOfDay(today - 1), end: today }, { start: today, end: now + 1 }], incomeOf(store))
  // Balances and points are stored in hundredths: 12345 becomes 123.45. SQLite's `total` gives 0
  // and not null when no member matches.
  return {
    summaryCommon: {
      totalMemberCount: Number(members.count),
      todayMemberCount: Number(members.today),
      todayIncome: todayIncome!,
      yesterdayIncome: yesterdayIncome!,
      totalMemberBalance: formatAmount(Number(members.money) / 100),
      totalMemberIntegral: formatAmount(Number(members.points) / 100),
    },
  }
})

serve(commonHome.getRoleStoreList, (_, { db, account }) => account.stores.map((id) => readStore(db, id)))

serve(commonHome.getUserExtend, (_, { account }) => quickMenuOf(account))

serve(commonHome.setUserExtend, ({ relation_user_id, wechat_fast_menu, ...extend }, { db, account }) => {
  if (text(relation_user_id) !== String(account.id)) refuse('您无权修改该账号', 403)
  const menu = records(wechat_fast_menu).map(({ mark, icon, name }) => ({ mark: text(mark, 50) || refuse('缺少应用标识'), icon: text(icon, 50), name: text(name, 50) }))
  // Later fields win over stored ones, and fields not sent stay. The menu is a JSON string inside
  // the JSON of `extend`, so readers have to parse it separately.
  const changed = { ...account.extend, ...extend, wechat_fast_menu: JSON.stringify(menu) }
  db.sql.run`UPDATE accounts SET extend = ${JSON.stringify(changed)} WHERE id = ${account.id}`
  return { ...changed, relation_user_id: account.id }
})
