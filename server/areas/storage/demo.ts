/*
 * Fills the demo stores with goods left for safekeeping and with what happened to them afterwards.
 * The entries of `left` become records, and their moves then go through moveGoods, so quantities
 * and the change log come from the same arithmetic as in daily use.
 */
import { findRecord } from '../../kit/records.ts'
import type { Demo } from '../demo.ts'
import { moveGoods } from './storage.ts'

const types = [['茶叶茶饼', '#8fb573', '1'], ['茶具器皿', '#b98a72', '1'], ['酒水', '#c25f72', '1'], ['雨伞衣物', '#7d93a8', '-1']] as const

/** What was left, how many of it, and what was stored or taken out since. */
const left: [name: string, type: number, quantity: number, remark: string, moves: [amount: number, note: string][]][] = [
  ['陈年普洱茶饼', 0, 6, '放阴凉处，生茶', [[-1, '招待朋友'], [-2, ''], [3, '又买了一提']]],
  ['紫砂壶', 1, 1, '壶盖有一处小磕碰', []],
  ['桂花米酒 500ml', 2, 12, '二楼酒柜第三层', [[-2, '周末聚会'], [-4, '']]],
  ['单一麦芽威士忌 12年 700ml', 2, 2, '已开封一瓶', [[-1, '']]],
  ['正山小种 150g 罐装', 0, 4, '', [[-4, '全部取走']]],
  ['手绘青花盖碗四件套', 1, 1, '生日礼物，代为保管', []],
]

export const storage: Demo = {
  history({ db, desk, at, known, members, random, stores, shared, ownTo, picture, mark }) {
    const kinds = types.map(([pht_name, colour, pht_status]) => shared('storageType', { pht_name, pht_status, pht_cover_image: String(mark(pht_name[0]!, colour)) }))
    const images = [picture('tin', '#8fb573', '#5d8f45'), picture('cup', '#b98a72', '#7f4f3a'), picture('bottle', '#c25f72', '#94304a')]
    const guests = members()
    for (const store of stores) {
      for (const [index, [phr_name, type, phr_quantity, phr_remarks, moves]] of left.entries()) {
        // The first entry is 40 days old and the sixth 40 - 5 * 5 = 15.
        const daysAgo = 40 - index * 5
        desk.now = at(daysAgo, 18)
        const owner = index < 2 || !guests.length ? known(index % 2 ? '10003' : '10001') : guests[Math.floor(random() * guests.length)]!
        const id = ownTo(store, 'storedGoods', {
          phr_member_id: owner, phr_name, phr_type_id: kinds[type]!, phr_quantity, phr_remarks, phr_loop_image: images.slice(type, type + 1),
        })
        // The record is read again before a move, because moveGoods counts from the quantity it is
        // handed. The first entry goes from 6 to 5, 3 and back to 6, at 37, 34 and 31 days ago.
        for (const [turn, [amount, note]] of moves.entries()) moveGoods(db, findRecord(db, 'storedGoods', id)!, amount, { note, now: at(daysAgo - 3 * (turn + 1), 19) })
      }
    }
  },
}
