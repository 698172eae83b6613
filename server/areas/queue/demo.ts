/*
 * Fills each demo store with a queue that is already running. `open` stores a printer and the
 * settings that name it, so the printer must come first; `history` then adds today's numbers. Both
 * build on the same two tables, so keys and periods agree.
 */
import { dateTime } from '../../kit/times.ts'
import type { Demo } from '../demo.ts'

/**
 * Title, fewest and most guests, and the prefix of the numbers.
 */
const queues = [['小桌', 1, 2, 'A'], ['中桌', 3, 5, 'B'], ['大桌', 6, 12, 'C']] as const
const periods = [['午市', '10:30', '14:30'], ['晚市', '16:30', '21:30']] as const

export const queue: Demo = {
  open({ ownTo, stores }) {
    for (const store of stores) {
      const printer = ownTo(store, 'printer', {
        cp_name: '前厅云打印机', cp_status: '1', cp_model: 'paper', cp_property: 'cloud', cp_shared: 'yilianyun',
        cp_machinecode: '4004500001', cp_msign: 'demo-sign', cp_partner: '10001', cp_apikey: 'demo-key',
      })
      ownTo(store, 'queueConfig', {
        fpc_status: '1', fpc_max_people_number: 12, fpc_printer_bind: [printer], fpc_loop_image: [], fpc_printer_width: '', fpc_description: '<p>过号请重新取号。</p>',
        fpc_paihao_item: queues.map(([title, min, max, prefix], index) => ({ id: index + 1, key: `ph-${index + 1}`, title, min: String(min), max: String(max), prefix })),
        fpc_time_period: periods.map(([title, start, end], index) => ({ id: index + 1, title, start, end })),
      })
    }
  },

  /** Who waits when the shop opens its doors. */
  history({ db: { sql }, desk: { now }, stores }) {
    for (const store of stores) {
      for (const [, start, end] of periods) {
        for (const [index, [title, , , prefix]] of queues.entries()) {
          // Smaller tables have longer queues: A1 to A4, B1 to B3, and C1 and C2.
          for (let number = 1; number <= 4 - index; number++) {
            // Number 1 is in state 2, the others wait in state 1. They came seven minutes apart:
            // number 1 is 35 minutes old, number 4 is 14.
            sql.run`INSERT INTO queue_numbers (store, day, period, queue, title, prefix, number, state, member, created)
              VALUES (${store}, ${dateTime(now).slice(0, 10)}, ${`${start}-${end}`}, ${`ph-${index + 1}`}, ${title}, ${prefix}, ${number}, ${number === 1 ? 2 : 1}, ${number === 3 ? 1 : 0}, ${now - (6 - number) * 420})`
          }
        }
      }
    }
  },
}
