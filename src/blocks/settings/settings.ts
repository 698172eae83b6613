import { computed, inject, onScopeDispose, reactive, ref, type InjectionKey } from 'vue'
import { desk } from '#base/storage.ts'
import type { Reply } from '#store/operation.ts'
import { call, outcomeOf } from '../call.ts'
import { lostText } from '../once.ts'

type Value = string | number | null
type Values = Record<string, Value>

interface Options {
  read: () => Promise<Reply<Values>>
  /** Gets the setting that was changed, by its name. */
  write: (change: Values) => Promise<Reply>
  done?: string | ((name: string) => string)
}

export type Settings = ReturnType<typeof useSettings>
export const settingsKey: InjectionKey<Settings> = Symbol('settings')
export const useSettingsOfPage = () => inject(settingsKey)!

/** Changes are sent one after the other, also when their page was left meanwhile: no older value can overwrite a newer one. */
let sent: Promise<unknown> = Promise.resolve()

/** Milliseconds. A change may be without an answer for minutes, and who only looks doesn't wait for that. */
const PATIENCE = 3000

/** For a page that shows what was changed on the one before it. Gives false when that is still on its way. */
export const whenSaved = () => Promise.race([sent.then(() => true), new Promise<false>((resolve) => setTimeout(resolve, PATIENCE, false))])

/** Reads a group of settings and saves each as soon as it is changed. */
export function useSettings({ read, write, done = '添加成功' }: Options) {
  const stored = ref<Values>({})
  /** What was changed and is not stored yet. */
  const changed = ref<Values>({})
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const reason = ref<string>()
  const place = desk()
  let newest = 0
  let isLeft = false
  onScopeDispose(() => (isLeft = true), true)

  async function readAll() {
    // After a later change everything is read again.
    const turn = ++newest
    const isSaved = await whenSaved()
    if (turn !== newest || isLeft) return
    if (!isSaved) sent.then(() => turn === newest ? readAll() : undefined)
    const outcome = await outcomeOf(read())
    if (turn !== newest) return
    if (outcome.state === 'done') stored.value = outcome.data ?? {}
    else reason.value = outcome.message || undefined
    state.value = outcome.state === 'done' ? 'ready' : 'failed'
  }

  async function save(name: string) {
    // Another window may have chosen another store.
    if (!(name in changed.value) || desk() !== place) return
    const value = changed.value[name]!
    if (await call(write({ [name]: value }), { done: typeof done === 'string' ? done : done(name), lost: lostText() })) stored.value[name] = value
    if (changed.value[name] === value) delete changed.value[name]
  }

  const settings = reactive({
    /** As the user sees them: a change shows at once, and the stored value comes back when it is refused. */
    values: computed<Values>(() => ({ ...stored.value, ...changed.value })),
    state,
    reason,

    reload() {
      state.value = 'loading'
      return readAll()
    },

    set(name: string, value: Value) {
      changed.value[name] = value
      sent = sent.then(() => save(name))
      return readAll()
    },
  })

  settings.reload()
  return settings
}
