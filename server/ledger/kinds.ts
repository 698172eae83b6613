/** The kinds of documents: what they are called, and what their numbers begin with unless the store has chosen something else. */
export const kinds: Record<string, { name: string; prefix: string }> = {}

/** Makes kinds known. Each subject names its own. */
export function nameKinds(named: typeof kinds) {
  Object.assign(kinds, named)
}
