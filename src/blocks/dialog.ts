import type { Component } from 'vue'
import { Dialog } from 'quasar'

/** Opens a dialog and waits for what it ends with; nothing when it is closed, or when the signal closes it. */
export function openDialog<Answer>(component: Component, componentProps: object = {}, signal?: AbortSignal) {
  return new Promise<Answer | undefined>((resolve) => {
    const dialog = Dialog.create({ component, componentProps }).onOk(resolve).onDismiss(() => resolve(undefined))
    signal?.addEventListener('abort', () => dialog.hide(), { once: true })
  })
}
