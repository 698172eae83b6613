import type { Distributor, LevelChange } from '#store/fxzx.ts'
import type { Database } from '../../kit/database.ts'
import { addRecord, changeRecord, findRecord, readRecord, recordsOf, type Stored } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { whenErased } from '../members/members.ts'
import { schemes, type Scheme } from './schemes.ts'
import { countAgain, dissolve } from './tree.ts'

/** Below 0, pfm_weights says why she isn't admitted; else the weight is that of her level. */
type Person = Pick<Distributor, 'pfm_member_id' | 'pfm_level_id' | 'pfm_weights' | 'pfm_form_id' | 'pfm_apply_time' | 'pfm_become_time'> & {
  /** Her answers to the application form. */
  filled?: number
}

declare module '../../kit/records.ts' {
  interface Kinds {
    fxzxMember: Person
    marketMember: Person
    referralLevelChange: LevelChange & { person: number }
  }
}

export const applied = -1
export const refused = -2
export const cancelled = -3
/** She is no member any more. */
const gone = -4

/** What a member is in a scheme, if she has ever been something. */
export function personOf({ sql }: Pick<Database, 'sql'>, scheme: Scheme, member: number) {
  const row = sql.get`SELECT * FROM records WHERE kind = ${`${scheme}Member`} AND data ->> 'pfm_member_id' = ${member}`
  return row && readRecord<'fxzxMember'>(row)
}

/** A distributor or agent who earns, with her level. */
export function admittedOf(db: Database, scheme: Scheme, member: number) {
  const person = personOf(db, scheme, member)
  const level = person && Number(person.pfm_weights) >= 0 && findRecord(db, `${scheme}Level`, person.pfm_level_id)
  return level ? { person, level } : undefined
}

/** Somebody of a scheme by her record, as long as she is admitted: a form that is still open may show her as she was. */
export function admittedAs(db: Database, scheme: Scheme, id: unknown) {
  const person = findRecord(db, `${scheme}Member`, id)
  return person && Number(person.pfm_weights) >= 0 ? person : refuse(`该会员已不是${wordOf(scheme)}`)
}

const wordOf = (scheme: Scheme) => schemes.find((each) => each.scheme === scheme)!.person

interface Admission {
  member: number
  /** Without one, that of weight 0. */
  level?: unknown
  form?: unknown
  filled?: number
}

/** Makes a member a distributor or an agent. Who has been one before gets her old record, with what she has earned. */
export function admit(db: Database, scheme: Scheme, { member, level, form, filled }: Admission, now: number) {
  const kind = `${scheme}Member` as const
  const before = personOf(db, scheme, member)
  if (before && Number(before.pfm_weights) >= 0) refuse(`该会员已经是${wordOf(scheme)}`)
  const lowest = () => recordsOf(db, `${scheme}Level`, 0, { pfl_weights: 0 })[0] ?? refuse('请先添加默认等级')
  const fields = {
    pfm_member_id: member, pfm_level_id: open(level === undefined ? lowest() : findRecord(db, `${scheme}Level`, level)).id, pfm_weights: 0, pfm_become_time: now,
    ...(filled && { pfm_form_id: Number(form), filled }),
  }
  if (before) changeRecord(db, kind, { ...fields, id: before.id })
  const id = before?.id ?? addRecord(db, kind, { pfm_apply_time: now, ...fields }, { now })
  countAgain(db, scheme, member)
  return id
}

/** The level, if it takes somebody new. */
function open(level: Stored<'fxzxLevel'> | undefined) {
  if (!level) return refuse('请选择等级')
  return Number(level.pfl_status) === 1 ? level : refuse(`【${level.pfl_name}】已关闭，请选择其他等级`)
}

/** Moves somebody to another level, and notes whether that was done by hand (1) or by itself (2). */
export function changeLevel(db: Database, scheme: Scheme, person: Stored<'fxzxMember'>, id: unknown, now: number, mode: 1 | 2 = 1) {
  const before = findRecord(db, `${scheme}Level`, person.pfm_level_id)
  if (before && Number(id) === before.id) return
  const level = open(findRecord(db, `${scheme}Level`, id))
  changeRecord(db, `${scheme}Member`, { id: person.id, pfm_level_id: level.id })
  addRecord(db, 'referralLevelChange', {
    person: person.id, mlr_mode: mode, mlr_after_name: before?.pfl_name ?? '', mlr_after_weights: before?.pfl_weights ?? '',
    mlr_before_name: level.pfl_name, mlr_before_weights: level.pfl_weights,
  }, { now })
}

// Who has earned stays in the books; nobody stands below her.
whenErased((member, db) => {
  for (const { scheme } of schemes) {
    dissolve(db, scheme, member)
    db.sql.run`DELETE FROM referrals WHERE scheme = ${scheme} AND member = ${member}`
    const person = personOf(db, scheme, member)
    if (person) changeRecord(db, `${scheme}Member`, { id: person.id, pfm_weights: gone })
  }
})
