/** What was used of a card, which is for one service. */
interface Use {
  service: string
  held: number
  used: number
}

/** Each card gives what was used of it, as far as it can. The others of its service give the rest; what is beyond them all is overtime. */
export function shareMinutes<Each extends Use>(uses: Each[]) {
  const shares = uses.map((use) => ({ ...use, taken: Math.min(use.used, use.held), beyond: Math.max(use.used - use.held, 0) }))
  for (const short of shares) {
    for (const other of shares.filter(({ service }) => service === short.service)) {
      const given = Math.min(short.beyond, other.held - other.taken)
      short.beyond -= given
      other.taken += given
    }
  }
  return shares
}
