import { Notify, type QNotifyCreateOptions } from 'quasar'

interface Look {
  /** Milliseconds. A failure is never shown for less than 3000. */
  timeout?: number
}

export const notify = {
  /** The newest success takes the place of the one before. Gives the way to take the notice away early, as `fail` does. */
  ok(message: string, caption = '', { timeout = 500, position = 'top-right' }: Look & Pick<QNotifyCreateOptions, 'position'> = {}) {
    return Notify.create({ type: 'positive', message, caption, timeout, position, group: 'success', badgeClass: 'hidden' })
  },

  fail(message: string, caption = '', { timeout = 3000 }: Look = {}) {
    return Notify.create({
      type: 'negative',
      message,
      caption,
      timeout: Math.max(timeout, 3000),
      // At the bottom lie the fields while a keyboard is on the screen, and the buttons of a tall question.
      position: globalThis.innerHeight < 500 || globalThis.document?.querySelector('.q-dialog__inner--minimized') ? 'top' : 'bottom',
      actions: [{ label: '关闭', color: 'white' }],
    })
  },
}
