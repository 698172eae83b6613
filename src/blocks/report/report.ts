import { reactive, watch, type Reactive } from 'vue'
import type { Days } from '#store/commonCharts.ts'
import type { Reply } from '#store/operation.ts'
import { useReading } from '../read.ts'
import { daysBack } from './days.ts'

export type Report<Query = any, Data = any> = ReturnType<typeof useReport<Query & Days, Data>>

const isPage = (key: string) => key.startsWith('page')
const isSize = (key: string) => key.startsWith('pSize')

/** Reads the figures of a span of days, at first the last week, and again whenever something else is asked for. Other days begin at the first page of each ranking. */
export function useReport<Query extends Days, Data>(read: (query: Query) => Promise<Reply<Data>>, others: Omit<Query, keyof Days>) {
  const filters = reactive({ ...daysBack(7), ...others }) as Reactive<Query>

  const reading = useReading(async () => {
    const asked = { ...filters } as Query
    const reply = await read(asked)
    return { ...reply, data: { ...reply.data, asked } }
  })

  watch(() => ({ ...filters }) as Record<string, unknown>, (now, before) => {
    const keys = Object.keys(now)
    const isTurned = keys.some((key) => (isPage(key) || isSize(key)) && now[key] !== before[key])
    const behind = isTurned ? [] : keys.filter((key) => isPage(key) && now[key] !== 1)
    if (behind.length) Object.assign(filters, Object.fromEntries(behind.map((key) => [key, 1])))
    else reading.reload()
  })

  return {
    /** What is asked for. What the data answers stands in it under `asked`. */
    filters,
    ...reading,
  }
}
