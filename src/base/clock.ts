// Terminals have clocks that are an hour or a day wrong. What is valid and what is over, the server's clock says.

/** Milliseconds that the server's clock is ahead of the device's. */
let ahead = 0

/** An answer was written, in this second, at some moment since it was asked for: long ago, if the device has slept meanwhile. */
export function setClock(written: string | null, asked: number) {
  const time = Date.parse(written ?? '')
  if (time) ahead = Math.min(Math.max(ahead, time - Date.now()), time + 1000 - asked)
}

/** Unix seconds by the server's clock, as far as its answers tell the time. */
export const now = () => Math.floor((Date.now() + ahead) / 1000)

/** No two time zones that a shop may have to do with are further apart, in milliseconds. */
const FURTHEST = 23 * 3_600_000

/** For the day and the hour in the shop. A clock that was set by hand may show them in a wrong time zone: only one that is further off is put right. */
export const shopTime = () => (Math.abs(ahead) < FURTHEST ? Math.floor(Date.now() / 1000) : now())
