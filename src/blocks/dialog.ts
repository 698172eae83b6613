import type { Component } from 'vue'
import { Dialog } from 'quasar'

/** Opens a dialog and waits for what it ends with; nothing when it is closed, or when the signal closes it. */
export function openDialog<Answer>(component: Component, componentProps: object = {}, signal?: AbortSignal) {
  return new Promise<Answer | undefined>((resolve) => {
    const dialog = Dialog.create({ component, componentProps }).onOk(resolve).onDismiss(end)
    const hide = () => dialog.hide()
    signal?.addEventListener('abort', hide)

    function end() {
      // What is gone can't be hidden.
      signal?.removeEventListener('abort', hide)
      resolve(undefined)
    }
  })
}
