import { nextTick, type Component } from 'vue'
import { Dialog } from 'quasar'
import { focusQuietly } from './lead.ts'

/** Opens a dialog and waits for what it ends with; nothing when it is closed, or when the signal closes it. */
export function openDialog<Answer>(component: Component, componentProps: object = {}, signal?: AbortSignal) {
  return new Promise<Answer | undefined>((resolve) => {
    const stayWhereLed = watchFocus()
    const dialog = Dialog.create({ component, componentProps: { ...componentProps, onVnodeUnmounted: stayWhereLed } }).onOk(resolve).onDismiss(end)
    const hide = () => dialog.hide()
    signal?.addEventListener('abort', hide)

    function end() {
      // What is gone can't be hidden.
      signal?.removeEventListener('abort', hide)
      resolve(undefined)
    }
  })
}

/**
 * A dialog that is answered before it has quite opened gives the focus back only when it is gone. Then the page has led the
 * keyboard on already, and this leads back there.
 */
function watchFocus() {
  const opener = document.activeElement
  let left: EventTarget | null = null
  const note = ({ target }: FocusEvent) => (left = target)
  document.addEventListener('focusout', note)
  return async () => {
    document.removeEventListener('focusout', note)
    await nextTick()
    if (left instanceof HTMLElement && left.isConnected && document.activeElement === opener && opener !== document.body) focusQuietly(left)
  }
}
