import { numberKept, type Reply } from '#store/operation.ts'
import { whenDue } from '../kit/due.ts'
import { whole } from '../kit/input.ts'
import type { Context } from './serve.ts'

whenDue('requests', 'TRUE', ({ place }, { sql }) => void sql.run`DELETE FROM requests WHERE rowid = ${place}`)

/** Does what is asked for with a number only once. Whoever asks again gets the first answer, and hears which attempt that was. */
export function doOnce({ searchParams }: URL, { db, account, now }: Context, work: () => Reply): Reply {
  const number = searchParams.get('request')
  if (!number) return work()
  const earlier = db.sql.get`SELECT answer FROM requests WHERE account = ${account.id} AND number = ${number}`
  if (earlier) return { ...JSON.parse(String(earlier.answer)), repeated: true }
  const answer = work()
  if (answer.code === 200) db.sql.run`INSERT INTO requests VALUES (${account.id}, ${number}, ${JSON.stringify({ ...answer, attempt: whole(searchParams.get('attempt')) })}, ${now + numberKept})`
  return answer
}
