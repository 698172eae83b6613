import { readRecord } from '#base/storage.ts'

/** How the store numbers its members' cards. */
export function cardNumbers() {
  const {
    member_level_defaultMobile: byPhone,
    member_level_cardNumberLength: length,
    member_level_cardNumberPrefix: prefix = '',
    member_level_cardNumberSuffix: suffix = '',
  } = readRecord('app_store_local')?.storeMemberConfig ?? {}

  return {
    /** The phone number is the card number, too. */
    arePhones: Number(byPhone) === 1,

    create() {
      const digits = Array.from({ length: Number.parseInt(String(length), 10) || 11 }, () => Math.floor(Math.random() * 10))
      return prefix + digits.join('') + suffix
    },
  }
}
