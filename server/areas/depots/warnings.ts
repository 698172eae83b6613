/*
 * Keeps the warning rules of a store and counts the articles that have run short or come due. The
 * counts are taken under a chosen rule, or under the limits of each article when there is none;
 * the stock overview uses the same function.
 */
import { getWarningRules } from '#store/erpNumber.ts'
import * as erpWarning from '#store/erpWarning.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve, type Context } from '../../http/serve.ts'
import { whole } from '../../kit/input.ts'
import { storedStore } from '../../kit/stores.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    warningRule: erpWarning.WarningRule
  }
}

const rules = servePlain({
  kind: 'warningRule',
  ownByStore: true,
  list: erpWarning.getList, all: erpWarning.getData, read: erpWarning.getItem, remove: erpWarning.delData,
  filters: { text: ['wr_title'] },
  blank: { wr_time: 0 },
  needs: { wr_title: '请填写名称', wr_type: '请选择类型', wr_count: '请填写数量' },
  numbers: ['wr_count', 'wr_time'],
  wrong: ({ wr_type }) => !['1', '2'].includes(String(wr_type)) && '请选择类型',
  show: (_, { db, store }) => ({ store: { name: storedStore(db, store).name } }),
})

// Takes out `store`, which `show` adds for the page and which is no part of the rule.
serve(erpWarning.setData, ({ store: _, ...rule }, context) => void rules.save(rule, context))

serve(getWarningRules, ({ id }, context) => warningsUnder(whole(id) ? rules.find(id, context) : undefined, context))

/** How much has reached its own limits, or those of a rule. Under one of the kind 2 only what has reached both counts. */
export function warningsUnder(rule: erpWarning.WarningRule | undefined, { db, store, now }: Context) {
  // `held` is in hundredths, so a count of 2.5 becomes 250. Null lets `coalesce` fall back on the
  // floor of each article.
  const floor = rule ? Math.round(Number(rule.wr_count) * 100) : null
  // A time of 0 makes the range end at -1, so nothing is due under such a rule.
  const until = rule ? Number(rule.wr_time) : now
  // With 1 the two counts are independent. With 0 an article must be both short and due, so both
  // counts come out equal.
  const either = Number(rule?.wr_type) === 2 ? 0 : 1
  // The range starts at 1 because a `due` of 0 means no date.
  const found = db.sql.get`SELECT total(isShort AND (isDue OR ${either})) short, total(isDue AND (isShort OR ${either})) due FROM (
    SELECT held < coalesce(${floor}, floor) isShort, due BETWEEN 1 AND ${until} - 1 isDue FROM stocked WHERE store = ${store})`!
  return { warningNumberCount: Number(found.short), warningTimeCount: Number(found.due) }
}
