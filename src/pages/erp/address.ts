export interface Address {
  province: string
  city: string
  district: string
  detail: string
}

// An address is stored as one text. Only its last part may hold the sign that stands between them.

export function readAddress(text: unknown): Address {
  const [province = '', city = '', district = '', ...detail] = String(text ?? '').split('-')
  return { province, city, district, detail: detail.join('-') }
}

export const writeAddress = ({ province, city, district, detail }: Address) => [province, city, district, detail].join('-')

/** Nothing where none of its parts is known. */
export const showAddress = (text?: string) => /^-*$/.test(text ?? '') ? '' : text
