import { nextTick, type Component } from 'vue'
import { Dialog } from 'quasar'
import { controlsIn, focusQuietly } from './lead.ts'

/** Opens a dialog and waits for what it ends with; nothing when it is closed, or when the signal closes it. */
export function openDialog<Answer>(component: Component, componentProps: object = {}, signal?: AbortSignal) {
  return new Promise<Answer | undefined>((resolve) => {
    const opener = document.activeElement as HTMLElement
    const form = opener.closest('form')
    const controls = form ? controlsIn(form) : []
    /** In a form, what was chosen may take the place of what has opened the dialog: then she goes on after it. */
    const places = [opener, ...controls.slice(controls.indexOf(opener) + 1)]
    const dialog = Dialog.create({ component, componentProps: { ...componentProps, noRefocus: true, onVnodeUnmounted: giveBack } }).onOk(resolve).onDismiss(end)
    const hide = () => dialog.hide()
    signal?.addEventListener('abort', hide)

    function end() {
      // What is gone can't be hidden.
      signal?.removeEventListener('abort', hide)
      resolve(undefined)
    }

    /** Unless the page has led the keyboard on already: the framework would take the focus back from there. */
    async function giveBack() {
      await nextTick()
      const place = places.find(({ isConnected }) => isConnected)
      if (document.activeElement === document.body && place) focusQuietly(place, { preventScroll: true })
    }
  })
}
