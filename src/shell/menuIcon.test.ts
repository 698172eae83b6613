/*
 * Checks how menuIcon resolves names, and runs it over the server's own menu, so a new entry there
 * without a drawing fails here.
 */
import { matShoppingCart, matWidgets } from '@quasar/extras/material-icons'
import { expect, test } from 'vitest'
import { roleMenu } from '../../server/areas/shop/menu.ts'
import { menuIcon } from './menuIcon.ts'

test('a name is a drawing, an address a picture, anything else a plain icon', () => {
  expect(['shopping_cart', 'https://pictures/1.png', 'unheard_of', ''].map(menuIcon)).toEqual([matShoppingCart, 'img:https://pictures/1.png', matWidgets, matWidgets])
})

test('every entry of the menus has a drawing', () => {
  const icons = (menu: object): string[] => Object.values(menu).flatMap((value) => (typeof value === 'object' ? icons(value) : []))
    .concat('icon' in menu ? String(menu.icon) : [])
  // matWidgets is the fallback, so an entry that names widgets itself would be reported too.
  expect(icons(roleMenu()).filter((name) => menuIcon(name) === matWidgets)).toEqual([])
})
