import { readRecord } from './storage.ts'

/** Whether the server does once what it is asked for with a number. The platform's own doesn't. */
export const keepsNumbers = () => Boolean(readRecord('app_user_info')?.keeps_numbers)

/** A session counts as over five minutes before its token lapses, so that no page starts what it can't finish. */
export function isSessionValid(now = Date.now()) {
  const session = readRecord('app_user_info')
  return Boolean(session?.access_token) && Number.parseInt(String(session?.expires), 10) - Math.floor(now / 1000) > 300
}
