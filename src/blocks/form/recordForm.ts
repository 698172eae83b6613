import { computed, inject, onScopeDispose, reactive, ref, toRaw, type InjectionKey, type Ref } from 'vue'
import { matchedRouteKey, useRoute } from 'vue-router'
import { notify } from '#base/notify.ts'
import type { Id, Reply } from '#store/operation.ts'
import { useBusy } from '../busy.ts'
import { call, outcomeOf, type Texts } from '../call.ts'
import { backTo } from '../navigate.ts'
import { lostText, useOnce } from '../once.ts'
import type { Reading } from '../read.ts'
import { thisVisit } from '../visit.ts'
import { copyOf, followChanges, isSame, type Groups } from './changes.ts'

/** How a record is saved. */
interface Way<Edited, Saved> {
  /** Gets the whole record, as it has just been read again, with her changes; and, for what isn't saved whole, as it is stored. */
  save: (record: Edited, stored: Edited) => Promise<Reply<Saved>>
  /** What the user has decided of it, where what is sent also tells what others change meanwhile. */
  typed?: (record: Edited) => unknown
  /** The notices of saving, where they aren't the usual ones. */
  texts?: (verb: '新增' | '修改') => Texts<Saved>
  /** Why the record can't be saved yet, beyond the rules of its fields. */
  check?: (record: Edited) => string | false | undefined
  /** Does the opposite of the usual way: neither's answer may pass for the other's. */
  isOpposite?: boolean
  /** What comes before saving, such as a payment. Nothing is saved unless it gives something. */
  before?: (record: Edited) => Promise<unknown>
  /** The page that follows, or what is done next, whatever the server tells of what was saved; without it the form stays and reads the record again. */
  next?: string | ((saved: Saved | undefined) => unknown)
}

export interface Options<Read, Edited, Saved> extends Way<Edited, Saved> {
  /** What a saved record is called in titles and notices. */
  noun?: string
  /** What is done here, where that isn't adding or changing a record. */
  title?: string
  /** The id of the record, or of what else the form is about; a page finds it in its address. */
  id?: unknown
  /** Without it, the form always begins blank. */
  read?: (id: Id) => Promise<Reply<Read>>
  /** The record in what was read, where it isn't the whole. Also called right before saving: it may change nothing on the page. */
  from?: (read: Read) => Edited
  /** Fields that only make sense together, such as an address. */
  groups?: Groups
  /** A new record. Without it there is always one to read, such as the store's settings. */
  blank?: () => Edited
  /** What else must have been read before anything can be saved. */
  needs?: Reading<any>[]
  /** Reads again what the form shows of a record that others change, too: they may have been quicker, or it was saved and the answer lost. */
  onFailure?: () => unknown
}

/** The form that a field belongs to. */
export const recordFormKey: InjectionKey<RecordForm> = Symbol('record form')

const openForms = new Set<{ leave(): void }>()

/** Whoever leaves for what is missing finds what was typed when she comes back, also under the dialog that told her so. */
export const leaveForms = () => openForms.forEach((form) => form.leave())

/**
 * Reads a record, or begins a new one, lets it be edited and saves it: right before that the record is read again, so that what
 * others have changed meanwhile stays.
 */
export function useRecordForm<Read, Edited extends object, Saved>(options: Options<Read, Edited, Saved>) {
  const { noun = '', read, blank, groups, needs = [] } = options
  // A dialog stands in no page: the address names the record of the page under it.
  const inAddress = () => inject(matchedRouteKey, undefined) && useRoute().query.id
  const id = Number.parseInt(String(options.id ?? inAddress()), 10) || 0
  const isNew = Boolean(blank) && (id <= 0 || !read)
  const verb = isNew ? '新增' : '修改'
  const title = options.title ?? verb + noun

  const record = ref<Edited>()
  let original: Edited
  let withChanges: ReturnType<typeof followChanges<Edited>>
  const state = ref<'loading' | 'ready' | 'failed' | 'saved'>('loading')
  const reason = ref<string>()
  const { busy, oneAtATime } = useBusy()
  const { once } = useOnce({ name: title })
  const sent = ref(false)
  let areFieldsRight = async () => true
  const sending = reactive(new Map<Promise<unknown>, string>())
  let isLeft = false
  onScopeDispose(() => {
    isLeft = true
    openForms.delete(form)
  }, true)
  const visit = thisVisit()
  const own = `form ${title} ${options.id ?? id}`

  /** Begins with what was typed before she left to make what the record needs. */
  function begin(found: Edited) {
    const left: { typed: Edited; original: Edited } | null = visit.recall(own)
    if (left) visit.keep(own, null)
    edit(left ? followChanges(left.original, groups)(left.typed, found) : found, found)
  }

  /** Whatever the server leaves out has a field all the same. */
  const shown = (found: Edited): Edited => ({ ...blank?.(), ...found })

  function edit(found: Edited, stored = found) {
    original = copyOf(stored)
    withChanges = followChanges(stored, groups)
    record.value = found
    state.value = 'ready'
  }

  /** The record as it is stored; nothing when it can't be read, for a reason. */
  async function readStored() {
    const outcome = await outcomeOf(read!(id))
    const found = outcome.state === 'done' && (options.from ? options.from(outcome.data) : outcome.data)
    if (found) return found as Edited
    reason.value = outcome.state === 'done' ? '记录不存在或已被删除' : outcome.message || undefined
  }

  async function readRecord() {
    const found = await readStored()
    if (found) begin(shown(found))
    else state.value = 'failed'
  }

  /** What is to be saved, and what is stored so far. */
  async function changed(check: Way<Edited, Saved>['check']) {
    const typed = { ...toRaw(record.value) } as Edited
    if (isNew) return [typed, original] as const
    const stored = await readStored()
    if (!stored) return void notify.fail('失败', reason.value ?? '内容没有读取成功')
    const whole = withChanges(typed, stored)
    const refusal = check?.(whole)
    if (!refusal) return [whole, stored] as const
    // What others have changed is a part of the reason: now she sees it.
    edit(shown(whole), shown(stored))
    notify.fail('注意', refusal)
  }

  const form = reactive({
    record: record as Ref<Edited>,
    isNew,
    title,
    state: computed(() => {
      const states = [state.value, ...needs.map((reading) => reading.state.value)]
      return states.find((one) => one === 'failed') ?? states.find((one) => one === 'loading') ?? state.value
    }),
    reason,
    saving: computed(() => busy.value || state.value === 'saved'),
    /** The record is on its way, or being read again: what is typed now would be lost. */
    sent,
    /** What saving waits for, if for anything. */
    waiting: computed(() => busy.value ? [...sending.values()][0] : undefined),

    /** Reads again what could not be read. */
    reload() {
      if (state.value === 'failed') {
        state.value = 'loading'
        readRecord()
      }
      for (const reading of needs) if (reading.state.value === 'failed') reading.reload()
    },

    /** What is typed waits until she comes back to the page and opens the form again. */
    leave() {
      if (state.value === 'ready') visit.keep(own, { typed: record.value, original })
    },

    /** Whether something was typed that isn't saved yet. */
    isChanged: () => state.value === 'ready' && !isSame(record.value, original),

    /** The fields on the screen say whether they are right. */
    checkedBy(check: () => Promise<boolean>) {
      areFieldsRight = check
    },
    areFieldsRight: () => areFieldsRight(),

    /** Nothing is saved until this has been done, such as sending a picture; nor when it gives nothing. */
    async waitFor(sent: Promise<unknown>, what = '正在上传图片') {
      sending.set(sent, what)
      await sent
      sending.delete(sent)
    },

    /** Saves a record whose fields are right, in the usual way unless another one is given. */
    save: (way?: Partial<Way<Edited, Saved>>) => oneAtATime(async () => {
      const { save, typed, texts, check, isOpposite, before, next } = { ...options, ...way }
      if (form.state !== 'ready' || !await areFieldsRight()) return
      while (sending.size) if (!((await Promise.all(sending.keys())).every(Boolean) && await areFieldsRight())) return
      const refusal = check?.(record.value as Edited)
      if (refusal) return notify.fail('注意', refusal)
      if (before && !await before(record.value as Edited)) return
      sent.value = true
      const now = await changed(check)
      const what = now && { about: `${options.id ?? ''}${isOpposite ? ' opposite' : ''}`, as: typed && JSON.stringify(typed(now[0])), isUndone: !isNew && !isSame(...now) }
      const done = now && await call(once(() => save(...now), what), { done: `${form.title}成功`, lost: lostText(), ...texts?.(verb) })
      if (!done) options.onFailure?.()
      // She may have stayed, as the page of the link didn't open.
      if (done) visit.keep(own, null)
      // A late answer doesn't take the user away from where she went meanwhile.
      if (done && !next && !isLeft) await readRecord()
      sent.value = false
      if (!done || !next || isLeft) return
      state.value = 'saved'
      if (typeof next === 'string') backTo(next)
      else await next(done.data)
    }),

    next: typeof options.next === 'string' ? options.next : undefined,
  })

  openForms.add(form)
  if (isNew) begin(blank!())
  else readRecord()
  return form
}

export type RecordForm = Omit<ReturnType<typeof useRecordForm<any, any, any>>, 'record'>
