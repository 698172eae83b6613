import { getCurrentScope, inject, nextTick, onBeforeUnmount, provide, shallowReactive, type InjectionKey, type WritableComputedRef } from 'vue'
import type { Id } from '#store/operation.ts'
import { useRecordForm, type Options, type RecordForm } from './recordForm.ts'

interface Tabs {
  open: WritableComputedRef<Id | undefined>
  /** Runs what lasts as long as the tabs. */
  run: <Result>(begin: () => Result) => Result
  forms: Map<Id | undefined, RecordForm>
}

const tabsKey: InjectionKey<Tabs> = Symbol('tabs')

/** Gives a way to know the tabs out of sight under which something waits to be saved. */
export function holdForms(open: Tabs['open']) {
  const scope = getCurrentScope()!
  const forms: Tabs['forms'] = shallowReactive(new Map())
  provide(tabsKey, { open, run: (begin) => scope.run(begin)!, forms })
  return (tab: Id) => tab !== open.value && Boolean(forms.get(tab)?.isChanged())
}

/** A form under one of a page's tabs. It keeps what was typed while she looks at another one, and saving one saves all that were changed. */
export function useTabForm<Read, Edited extends object, Saved>(options: Options<Read, Edited, Saved>) {
  const { open, run, forms } = inject(tabsKey)!
  const tab = open.value

  /** What can't be saved is shown. */
  async function saveOthers() {
    for (const [other, form] of forms) {
      if (other === tab || form.saving || !form.isChanged()) continue
      if (await form.areFieldsRight()) await form.save({ before: undefined })
      if (!form.isChanged()) continue
      open.value = other
      await nextTick()
      await form.areFieldsRight()
      return false
    }
    return true
  }

  const known = forms.get(tab) as ReturnType<typeof useRecordForm<Read, Edited, Saved>> | undefined
  const form = known ?? run(() => useRecordForm({ ...options, before: saveOthers }))
  forms.set(tab, form)
  // Its fields can't be asked once they are gone.
  onBeforeUnmount(() => {
    const areRight = form.areFieldsRight()
    form.checkedBy(() => areRight)
  })
  return form
}
