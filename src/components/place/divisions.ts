import { areaList } from '@vant/area-data'

/** A province, city or district: its name and its six-digit code. */
export interface Division {
  value: string
  code: string
}

const ROOT = '100000'
const childrenOf = new Map<string, Division[]>()
for (const level of [{ ...areaList.province_list, 900000: '海外' }, areaList.city_list, areaList.county_list]) {
  for (const [code, value] of Object.entries(level)) {
    const siblings = childrenOf.get(parentOf(code))
    if (siblings) siblings.push({ value, code })
    else childrenOf.set(parentOf(code), [{ value, code }])
  }
}

function parentOf(code: string) {
  if (code.endsWith('0000')) return ROOT
  return code.endsWith('00') ? `${code.slice(0, 2)}0000` : `${code.slice(0, 4)}00`
}

export const provinces = childrenOf.get(ROOT)!

export function divisionsIn(parent: Division | undefined) {
  return (parent && childrenOf.get(parent.code)) ?? []
}

export function named(name: string | null | undefined, divisions: Division[]) {
  return divisions.find(({ value }) => value === name)
}

/** The province and the city that a code lies in: that of a district, or of a city without districts. */
export function placeOf(code: string) {
  const province = provinces.find((division) => division.code === `${code.slice(0, 2)}0000`)
  const city = divisionsIn(province).find((division) => division.code === `${code.slice(0, 4)}00`)
  return { province, city }
}
