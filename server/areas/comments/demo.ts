/*
 * Gives the demo stores their comment settings and five weeks of comments. The opening step writes
 * the same rating items and phrases for each store. The history then goes through the days hour by
 * hour and draws store, guest and score at random, taking the text from the list for that score so
 * that words and stars agree.
 */
import { recordsOf } from '../../kit/records.ts'
import type { Demo } from '../demo.ts'

const items = { xTqaLm: '服务态度', RbeKwo: '专业水平', hVnCsy: '店内环境' }
const phrases = ['服务很贴心', '手法专业', '环境安静舒适', '下次还会再来']

const words: Record<number, string[]> = {
  5: ['泡茶的时候讲得很细，孩子也听得进去。', '点心现做的，还教了怎么保存。', '服务很贴心，下次还会再来。', '手法专业，肩颈松了不少。'],
  4: ['整体不错，周末人有点多。', '茶很好，包间空调稍冷。', '环境安静舒适，等位十分钟。'],
  3: ['一般，点心课的材料少了一份。', '约的三点，三点一刻才开始。'],
  2: ['等了半个多小时，也没有人说明原因。'],
}

export const comments: Demo = {
  open({ ownTo, stores }) {
    for (const store of stores) {
      ownTo(store, 'commentConfig', {
        mcc_status: '1', mcc_comment_phrase: phrases.map((phrase, index) => ({ id: index + 1, phrase })),
        mcc_serve_star: Object.entries(items).map(([field, value], index) => ({ id: index + 1, field, value })),
      })
    }
  },

  history({ db, desk, at, known, members, random, ownTo, stores }) {
    const pick = <Item>(list: Item[]) => list[Math.floor(random() * list.length)]!
    const guests = [known('10003'), ...members()]
    for (let daysAgo = 35; daysAgo > 0; daysAgo--) {
      for (let hour = 11; hour < 21; hour++) {
        // About three hours in ten get a comment, so 35 days of 10 hours make around 105.
        if (random() < 0.7) continue
        desk.now = at(daysAgo, hour)
        const store = pick(stores)
        const member = pick(guests)
        // Repeated numbers set the odds: 5 comes up in four of nine draws, 2 in one. A score drawn
        // here needs its own entry in the word lists, or picking a text fails.
        const score = pick([5, 5, 5, 5, 4, 4, 4, 3, 2])
        ownTo(store, 'comment', {
          mrc_reward_user_id: pick(recordsOf(db, 'staff', store)).id, mrc_member_id: member, mrc_status: score > 2 ? 1 : 0, mrc_score: score, mrc_content: pick(words[score]!),
          mrc_member_name: String(db.sql.get`SELECT called FROM members WHERE id = ${member}`!.called),
          starData: Object.entries(items).map(([crs_star_field, crs_star_label]) =>
            ({ crs_star_field, crs_star_label, crs_star_value: Math.min(5, score + Math.floor(random() * 2)) })),
        })
      }
    }
  },
}
