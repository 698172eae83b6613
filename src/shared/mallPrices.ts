const some = /^(?!0+(\.0*)?$)(0|[1-9]\d{0,9})(\.\d{1,2})?$/

/** What a mall may ask of a member: in money also nothing, in points and stored value something. */
const forms = { member: /^\d{1,10}(\.\d{1,2})?$/, point: some, saving: some }

export const isMallPrice = (kind: keyof typeof forms, written: string) => forms[kind].test(written)
