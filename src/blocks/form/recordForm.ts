import { computed, reactive, ref, toRaw, type Ref } from 'vue'
import { useRoute } from 'vue-router'
import type { Id, Reply } from '#store/operation.ts'
import { notify } from '#base/notify.ts'
import { useBusy } from '../busy.ts'
import { call, outcomeOf, type Texts } from '../call.ts'
import { backTo } from '../navigate.ts'
import type { Reading } from '../read.ts'

interface Options<Read, Edited> {
  /** What a saved record is called in titles and notices. */
  noun?: string
  /** What is done here, where that isn't adding or changing a record. */
  title?: string
  /** The record's id, by default that in the address. */
  id?: unknown
  /** Without it, the form always begins blank. */
  read?: (id: Id) => Promise<Reply<Read>>
  /** The record in what was read, where it isn't the whole. */
  from?: (read: Read) => Edited
  /** A new record. Without it there is always one to read, such as the store's settings. */
  blank?: () => Edited
  save: (record: Edited) => Promise<Reply>
  /** The notices of saving, where they aren't the usual ones. */
  texts?: (verb: '新增' | '修改') => Texts
  /** What else must have been read before anything can be saved. */
  needs?: Reading<any>[]
  /** Why the record can't be saved yet, beyond the rules of its fields. */
  check?: (record: Edited) => string | false | undefined
  /** What comes before saving, such as a payment. Nothing is saved unless it gives something. */
  before?: (record: Edited) => Promise<unknown>
  /** The page that follows, or what is done next; without it the form stays and reads the record again. */
  next?: string | ((reply: unknown) => unknown)
}

/** Reads a record, or begins a new one, lets it be edited and saves it. */
export function useRecordForm<Read, Edited extends object>(options: Options<Read, Edited>) {
  const { noun = '', read, blank, save, texts, needs = [], check, before, next } = options
  const id = Number.parseInt(String(options.id ?? useRoute().query.id), 10) || 0
  const isNew = Boolean(blank) && (id <= 0 || !read)
  const verb = isNew ? '新增' : '修改'

  const record = ref<Edited>()
  const state = ref<'loading' | 'ready' | 'failed' | 'saved'>('loading')
  const reason = ref<string>()
  const { busy, oneAtATime } = useBusy()

  async function readRecord() {
    state.value = 'loading'
    const outcome = await outcomeOf(read!(id))
    const found = outcome.state === 'done' && (options.from ? options.from(outcome.data) : outcome.data)
    if (found) {
      record.value = { ...blank?.(), ...found } as Edited
      state.value = 'ready'
    } else {
      reason.value = outcome.state === 'done' ? '记录不存在或已被删除' : outcome.message || undefined
      state.value = 'failed'
    }
  }

  function begin() {
    record.value = blank!()
    state.value = 'ready'
  }

  const form = reactive({
    record: record as Ref<Edited>,
    isNew,
    title: options.title ?? verb + noun,
    state: computed(() => {
      const states = [state.value, ...needs.map((reading) => reading.state.value)]
      return states.find((one) => one === 'failed') ?? states.find((one) => one === 'loading') ?? state.value
    }),
    reason,
    saving: computed(() => busy.value || state.value === 'saved'),

    /** Reads again what could not be read. */
    reload() {
      if (state.value === 'failed') readRecord()
      for (const reading of needs) if (reading.state.value === 'failed') reading.reload()
    },

    save: () => oneAtATime(async () => {
      if (form.state !== 'ready') return
      const refusal = check?.(record.value as Edited)
      if (refusal) return notify.fail('注意', refusal)
      if (before && !await before(record.value as Edited)) return
      const done = await call(save({ ...toRaw(record.value) } as Edited), { done: `${form.title}成功`, ...texts?.(verb) })
      if (!done) return
      if (!next) return readRecord()
      state.value = 'saved'
      if (typeof next === 'string') backTo(next)
      else await next(done.data)
    }),

    next: typeof next === 'string' ? next : undefined,
  })

  if (isNew) begin()
  else readRecord()
  return form
}

export type RecordForm = Omit<ReturnType<typeof useRecordForm<any, any>>, 'record'>
