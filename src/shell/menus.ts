import { menuEntries } from '#base/records.ts'
import { router } from '#base/router.ts'
import { readRecord } from '#base/storage.ts'
import type { MenuEntry, MenuGroup, RoleMenu } from '#store/jwt.ts'

/** The entries of the bottom menu with the pages behind them; none that leads nowhere. */
export function roleMenu() {
  const menu = readRecord('app_role_info') ?? []
  return menu.filter((entry) => !entry.children?.length || groupsOf(entry).some(({ children }) => children?.length))
}

/** The pages behind an entry of the bottom menu, in groups; only those that exist. */
export function groupsOf(entry: RoleMenu): MenuGroup[] {
  const groups = ['allApply', 'erpCate'].includes(entry.mark) ? (entry.children as MenuGroup[] | undefined) ?? [] : [entry as MenuGroup]
  return groups.map(({ name, children }) => ({ name, children: existing(children ?? []) }))
}

/** The services that the user keeps on the home page. */
export function quickMenu(content = readRecord('app_account_content')): MenuEntry[] {
  try {
    return menuEntries(JSON.parse(content?.wechat_fast_menu || '[]'))
  } catch {
    return []
  }
}

/** Those that stand on the home page: a menu may have lost some since the user chose them. */
export function homeMenu() {
  const offered = new Set(roleMenu().flatMap(groupsOf).flatMap(({ children = [] }) => children.map(({ mark }) => mark)))
  return quickMenu().filter(({ mark }) => offered.has(mark))
}

export function existing(entries: MenuEntry[]) {
  return entries.filter(({ mark }) => router.hasRoute(mark))
}
