/*
 * Books a sale of one package at two prices and compares the printed lines for it.
 */
import { expect, test } from 'vitest'
import type { Line } from '../ledger/booking.ts'
import { openTestShop } from '../testShop.ts'
import { tillLedger } from '../testing.ts'
import { receiptOf } from './receipt.ts'

const { server: { db } } = await openTestShop()

test('a package that was sold at two prices stands there twice', () => {
  // A part bears half of the package price: one set at 58 makes 29, two sets at 50 make 50.
  const part = (name: string, goods: number, sets: number, price: number): Line => ({
    goods, name, quantity: sets, moved: 0, listPrice: 30, price, total: sets * price / 2, package: { id: 900, name: '双人下午茶', price: 58, quantity: 1 },
  })
  // All four lines share package id 900, so only the price tells the two sales apart; together
  // they make the 158 paid.
  const lines = [part('桂花乌龙', 1, 1, 58), part('桂花糕', 2, 1, 58), part('桂花乌龙', 1, 2, 50), part('桂花糕', 2, 2, 50)]
  const ledger = tillLedger(db)
  const { id } = db.transaction(() => ledger.book({ kind: 'consume', payments: [{ key: 'cashPay', value: 158 }], lines }))
  const printed = receiptOf({ db, store: 1 }, id).templet_content.map(({ c }) => [c].flat().join(' '))
  // Cuts from the package's first heading to the first rule of 29 dashes.
  expect(printed.slice(printed.indexOf('双人下午茶'), printed.indexOf('-'.repeat(29)))).toEqual([
    '双人下午茶', '  1 × ¥58.00 ¥58.00', '  · 桂花乌龙 × 1', '  · 桂花糕 × 1',
    '双人下午茶', '  2 × ¥50.00 ¥100.00', '  · 桂花乌龙 × 2', '  · 桂花糕 × 2',
  ])
})
