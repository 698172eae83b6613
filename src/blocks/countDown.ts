const SIZES = [86400, 3600, 60, 1]

/** The time left in days, hours, minutes and seconds, or in the last few of them; the first holds all that is above it. */
export function splitTime(milliseconds: number, units: number) {
  let rest = Math.floor(milliseconds / 1000)
  return SIZES.slice(-units).map((size) => {
    const count = Math.floor(rest / size)
    rest -= count * size
    return String(count).padStart(2, '0')
  })
}
