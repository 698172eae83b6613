// What the server says of menus and rights may have gaps. Whoever reads it here finds lists of whole entries.
import type { AuthData, RoleMenu } from '#store/jwt.ts'

const text = (value: unknown) => (typeof value === 'string' || typeof value === 'number' ? String(value) : '')
const isRecord = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null

/** A list may come as a map by its numbers. */
const valuesOf = (list: unknown) => (isRecord(list) ? Object.values(list) : [])

export function menuEntries(list: unknown): RoleMenu[] {
  return valuesOf(list).filter(isRecord).map(({ mark, icon, name, children }) => ({
    mark: text(mark), icon: text(icon), name: text(name), ...(isRecord(children) && { children: menuEntries(children) }),
  }))
}

export function authData(map: unknown): AuthData {
  const pages = isRecord(map) ? Object.entries(map) : []
  return Object.fromEntries(pages.map(([page, marks]) => [page, isRecord(marks) ? valuesOf(marks).map(text) : text(marks)]))
}
