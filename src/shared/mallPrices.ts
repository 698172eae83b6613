/** What a mall may ask of a member: in money also nothing, in points and stored value something. */
const forms = {
  member: /^\d{1,10}(\.\d{1,2})?$/,
  point: /^(?!0+(\.0*)?$)(0|[1-9]\d{0,9})(\.\d{1,2})?$/,
  saving: /^(?!0+(\.0*)?$)(0|[1-9]\d{0,9})(\.\d{1,2})?$/,
}

export const isMallPrice = (kind: keyof typeof forms, written: string) => forms[kind].test(written)
