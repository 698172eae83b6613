import { readRecord } from '#base/storage.ts'

/** How the store numbers its members' cards. */
export function cardNumbers() {
  const {
    member_level_defaultMobile: byPhone,
    member_level_cardNumberLength: length,
    member_level_cardNumberPrefix: prefix,
    member_level_cardNumberSuffix: suffix,
  } = readRecord('app_store_local')?.storeMemberConfig ?? {}

  return {
    /** The phone number is the card number, too. */
    arePhones: Number(byPhone) === 1,

    create() {
      const wanted = Number.parseInt(String(length), 10)
      const digits = Array.from({ length: wanted > 0 && wanted <= 20 ? wanted : 11 }, () => Math.floor(Math.random() * 10))
      return [prefix, ...digits, suffix].join('')
    },
  }
}
