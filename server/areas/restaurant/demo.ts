/*
 * Gives the restaurant its sample data: two goods become dishes, one with options and one with an
 * afternoon offer, and then each store gets its own room types and tables. A table needs the id
 * that storing its room returns, so rooms are stored first.
 */
import type { Demo } from '../demo.ts'

const rooms = {
  大厅: [['1号桌', 2], ['2号桌', 2], ['3号桌', 4], ['4号桌', 4], ['5号桌', 4], ['6号桌', 4], ['7号桌', 6], ['8号桌', 6]],
  包间: [['听雨', 8], ['竹里', 8], ['松风', 10], ['观山', 12]],
} as const

/**
 * Ids count from 1 in the order written, so reordering a list changes what a stored or tested
 * choice such as 2 means.
 */
const options = (...all: [name: string, price?: number][]) => all.map(([name, price], index) => ({ id: index + 1, name, price }))

const clearTea = {
  options: [
    { id: 1, name: '茶叶', options: options(['茉莉绿茶', 12], ['桂花乌龙', 16], ['白牡丹', 22]) },
    { id: 2, name: '茶点', multiple: true, options: options(['瓜子', 0], ['花生', 3], ['话梅', 4]) },
  ],
  attributes: [{ id: 1, name: '温度', options: options(['热'], ['温'], ['冰']) }],
}

export const restaurant: Demo = {
  open({ stores, ownTo, shared, wares, services }) {
    const goodsOf = (name: string) => [...wares, ...services].find((each) => each.name === name)!.goods
    shared('dish', { goods: goodsOf('现泡清茶'), ...clearTea })
    shared('dish', { goods: goodsOf('抹茶千层'), offer: { price: 19.9, quantity: 20, from: 14 * 3600, to: 17 * 3600 } })
    for (const store of stores) {
      for (const [dt_sort, [dt_name, desks]] of Object.entries(rooms).entries()) {
        const dp_type_id = ownTo(store, 'deskType', { dt_name, dt_sort })
        for (const [index, [dp_name, dp_dine_people_number]] of desks.entries()) {
          // Hall tables sort from 0 to 7 and private rooms from 100 to 103, so rooms stay apart
          // while none has more than 100 tables.
          ownTo(store, 'desk', { dp_name, dp_dine_people_number, dp_type_id, dp_sort: 100 * dt_sort + index })
        }
      }
    }
  },
}
