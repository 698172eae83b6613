// Moving between pages with more than an address can carry: the rest travels in the history entry and survives a reload.
import { router } from '#base/router.ts'
import type { MemberCard } from '#store/memberList.ts'
import type { Id } from '#store/operation.ts'
import { confirm } from './confirm.ts'
import { memberName } from './member.ts'

/** Opens a member's own page. From one of the pages behind it that is a step back. */
export function openMember(id: Id, { replace = false } = {}) {
  if (replace && isBefore('memberInfo')) return stepBack()
  return router.push({ name: 'memberInfo', state: { mid: String(id) }, replace })
}

/** The same from a list of members. */
export async function viewMember(member: MemberCard) {
  if (await confirm({ message: `查看【${memberName(member)}】的会员信息？`, harmless: true })) openMember(member.id)
}

/** This page is now a member's, also after a reload and on the way back to it. */
export function keepMember(id: Id) {
  history.replaceState({ ...history.state, mid: String(id) }, '')
}

/** The member whose page this is; 0 when the page was opened without one. */
export function memberIdOfRoute() {
  return Number.parseInt(String(history.state?.mid), 10) || 0
}

/** Opens a page and hands it a record that it would otherwise have to ask for. */
export function openWith(name: string, record: object, query: Record<string, string> = {}) {
  return router.push({ name, query, state: { record: JSON.stringify(record) } })
}

export function handedRecord<Record>(): Record | undefined {
  return history.state?.record ? JSON.parse(history.state.record) : undefined
}

let isOwn = false

function stepBack() {
  isOwn = true
  router.back()
}

/** Whether the app itself takes the step that is under way: it leaves the page whatever dialog covers it, such as the question for an earlier customer's receipt. */
export function isOwnStep() {
  const was = isOwn
  isOwn = false
  return was
}

/** One step back, or to the given page when the app was opened here. */
export function goBack(otherwise = 'manageIndex') {
  if (history.state?.back) stepBack()
  else router.replace({ name: otherwise })
}

/** Leaves this page for the one before it, by a step back when the user came from there: the way back doesn't lead here again. */
export function backTo(name: string) {
  // Who was sent here for what another page needs goes back to that.
  if (history.state?.comesBack || isBefore(name)) stepBack()
  else router.replace({ name })
}

function isBefore(name: string) {
  return String(history.state?.back).split('?')[0] === router.resolve({ name }).path
}
