/*
 * Serves the comment settings of a store, the comments themselves and the figures drawn from them.
 * Settings and comments use the shared record handlers, which also hand back the functions that
 * the statistics read through. The statistics fetch the comments of a span once and work out two
 * things from them: star totals by rated item, and daily average scores by employee. Erasing a
 * member takes the member's comments along.
 */
import { formatAmount, sumOf } from '#shared/amount.ts'
import * as comment from '#store/comment.ts'
import { getAllStaff } from '#store/reward.ts'
import { servePlain, serveSingle } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import { text, whole } from '../../kit/input.ts'
import { findRecord, recordsOf } from '../../kit/records.ts'
import { whenErased } from '../members/members.ts'
import { daysOf } from '../reports/days.ts'

// What members say of the staff who served them. They write it elsewhere; here it is read, shown or hidden, and counted.

declare module '../../kit/records.ts' {
  interface Kinds {
    commentConfig: comment.CommentConfig
    comment: comment.Comment
  }
}

const configOf = serveSingle({
  kind: 'commentConfig', read: comment.getItemData, save: comment.setItemData,
  blank: { mcc_status: '0', mcc_serve_star: [], mcc_comment_phrase: [] },
  wrong: ({ mcc_serve_star, mcc_comment_phrase }) => !mcc_serve_star.every(({ field, value }) => text(field) && text(value)) ? '请输入评分内容'
    : !mcc_comment_phrase.every(({ phrase }) => text(phrase)) && '请输入评价短语',
})

const comments = servePlain({
  kind: 'comment', list: comment.getCommentList,
  filters: { text: ['mrc_content'], staffId: 'mrc_reward_user_id', source: false },
  // The name is looked up at reading, so it follows a renamed employee and has a stand-by text for
  // a deleted one. The statistics rely on this added field too.
  show: ({ mrc_reward_user_id: id }, { db }) => ({ staff: { id, pru_name: findRecord(db, 'staff', id)?.pru_name ?? '已删除员工' } }),
})

// Looking the comment up first refuses an id from another store before anything is saved. Any
// number but 0 is stored as 1.
serve(comment.updateComment, ({ id, mrc_status }, context) =>
  void comments.save({ id: comments.find(id, context).id, mrc_status: whole(mrc_status) ? 1 : 0 }, context))

serve(getAllStaff, (_, { db, store }) => recordsOf(db, 'staff', store).map(({ id, pru_name }) => ({ id, pru_name })))

/**
 * An empty day gives null, not 0, so the chart line runs on across it instead of dropping.
 */
const average = (values: unknown[]) => values.length ? formatAmount(sumOf(values) / values.length) : null

serve(comment.getChartCount, (span, context) => {
  const days = daysOf(span)
  // The start is included and the end is not, so a comment made exactly at midnight falls on one
  // day and not on two.
  const given = comments.all({}, {}, context, ['created >= ? AND created < ?', days[0]!.start, days.at(-1)!.end])
  const stars = given.flatMap(({ starData }) => starData ?? [])
  // An item that members rated may have another name by now, or be gone.
  const items = new Map(configOf(context).mcc_serve_star.map(({ field, value }) => [field, value]))
  // Configured names are entered first and therefore win. A label stored with a comment is used
  // just for a field that the configuration no longer has, and the first one met stays.
  for (const { crs_star_field, crs_star_label } of stars) if (!items.has(crs_star_field)) items.set(crs_star_field, crs_star_label)
  // Keyed by id, so two employees with the same name keep separate columns. The map's order also
  // lines up the dimensions, the values in each row and the series.
  const staff = new Map(given.map(({ staff }) => [staff.id, staff.pru_name]))
  return {
    starCountData: [...items].map(([field, serve_label]) => {
      const values = stars.filter(({ crs_star_field }) => crs_star_field === field).map(({ crs_star_value }) => crs_star_value)
      return { serve_label, comment_sum: sumOf(values), comment_count: values.length, sum_label: '总星数', count_label: '评价次数', complex_label: '平均分' }
    }),
    userStarData: {
      dimensions: ['日期', ...staff.values()],
      source: days.map(({ label, start, end }) => {
        const ofDay = given.filter(({ created_at }) => created_at >= start && created_at < end)
        return [label, ...[...staff.keys()].map((id) => average(ofDay.filter((each) => each.staff.id === id).map(({ mrc_score }) => mrc_score)))]
      }),
      series: [...staff].map(() => ({ type: 'line', connectNulls: true })),
    },
    serveStarData: [],
  }
})

// There is no condition on the store, so comments in other stores go as well. The cast lets the id
// match whether it was stored as a number or as text.
whenErased((member, { sql }) => void sql.run`DELETE FROM records WHERE kind = 'comment' AND CAST(data ->> 'mrc_member_id' AS INTEGER) = ${member}`)
