import { matWidgets } from '@quasar/extras/material-icons'
import * as drawings from './menuDrawings.ts'

/** Menus name their icons like "shopping_cart", or give the address of a picture. */
export function menuIcon(name: string) {
  if (name.includes('/')) return `img:${name}`
  const drawing = `mat${name.replace(/(?:^|_)(\w)/g, (_, letter: string) => letter.toUpperCase())}`
  return (drawings as Record<string, string>)[drawing] ?? matWidgets
}
