/*
 * Serves the tags, the members who carry them, and the assignment of tags to a member. The tags
 * themselves are records, while member_tags links them to members. Each assignment goes through
 * setTags, which the saving of a member uses too.
 */
import * as memberTag from '#store/memberTag.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import type { Database } from '../../kit/database.ts'
import { ids, list, whole } from '../../kit/input.ts'
import { recordsOf } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { findMember, listMembers, usedByMembers } from './members.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    memberTag: memberTag.MemberTag
  }
}

servePlain({
  kind: 'memberTag',
  list: memberTag.getMembertagList, all: memberTag.getAllTag, read: memberTag.getItemData, save: memberTag.setData, remove: memberTag.delData,
  filters: { text: ['mti_name'] },
  on: ['mti_status', '1'],
  blank: { mti_status: '1', mti_content: '' },
  needs: { mti_name: '标签名称是必填的' },
  // The condition is put into the query of usedByMembers, and the tag's id fills its question
  // mark.
  kept: ({ id }, { db }) => usedByMembers(db, '标签', 'id IN (SELECT member FROM member_tags WHERE tag = ?)', id),
})

serve(memberTag.getMemberList, (filter, { db, now }) => listMembers(db, filter, now))

serve(memberTag.getTagData, ({ memberId }, { db, store }) => {
  const carried = new Set(db.sql.all`SELECT tag FROM member_tags WHERE member = ${whole(memberId)}`.map(({ tag }) => tag))
  const tags = recordsOf(db, 'memberTag', store)
  // A tag that has been switched off still shows where she carries it, but is no longer offered
  // among the others.
  return {
    haveTag: tags.filter(({ id }) => carried.has(id)),
    notTag: tags.filter(({ id, mti_status }) => !carried.has(id) && String(mti_status) === '1'),
  }
})

serve(memberTag.setTagData, ({ memberId, memberTagData }, { db }) => {
  const member = findMember(db, { id: ids(memberId)[0] }) ?? refuse('会员不存在')
  setTags(db, Number(member.id), memberTagData)
})

/**
 * Replaces the whole set: a tag that isn't in the list is gone afterwards.
 */
export function setTags({ sql }: Database, member: number, tags: unknown) {
  sql.run`DELETE FROM member_tags WHERE member = ${member}`
  // The Set drops repeated tags, so 3, 3, 5 inserts two rows.
  for (const tag of new Set(list(tags).map((record) => ids(record)[0]!))) {
    // Selecting from records inserts a row only if the id is that of a tag. No change therefore
    // means that the tag doesn't exist.
    const { changes } = sql.run`INSERT INTO member_tags (member, tag) SELECT ${member}, id FROM records WHERE id = ${tag} AND kind = 'memberTag'`
    if (!changes) refuse('标签不存在或已被删除')
  }
}

serve(memberTag.getMembertagCount, (_, { db }) =>
  db.sql.all`SELECT data ->> 'mti_name' name, (SELECT count(*) FROM member_tags JOIN members ON members.id = member
    WHERE tag = records.id AND listed = 1) value FROM records WHERE kind = 'memberTag' ORDER BY id` as { name: string; value: number }[])
