import type { Demo } from '../demo.ts'

const rooms = {
  大厅: [['1号桌', 2], ['2号桌', 2], ['3号桌', 4], ['4号桌', 4], ['5号桌', 4], ['6号桌', 4], ['7号桌', 6], ['8号桌', 6]],
  包间: [['听雨', 8], ['竹里', 8], ['松风', 10], ['观山', 12]],
} as const

export const restaurant: Demo = {
  open({ stores, ownTo }) {
    for (const store of stores) {
      for (const [dt_sort, [dt_name, desks]] of Object.entries(rooms).entries()) {
        const dp_type_id = ownTo(store, 'deskType', { dt_name, dt_sort })
        for (const [index, [dp_name, dp_dine_people_number]] of desks.entries()) {
          ownTo(store, 'desk', { dp_name, dp_dine_people_number, dp_type_id, dp_sort: 100 * dt_sort + index })
        }
      }
    }
  },
}
