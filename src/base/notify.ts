import { Notify, type QNotifyCreateOptions } from 'quasar'

interface Look {
  /** Milliseconds. A failure is never shown for less than 3000. */
  timeout?: number
}

export const notify = {
  /** The newest success takes the place of the one before. */
  ok(message: string, caption = '', { timeout = 500, position = 'top-right' }: Look & Pick<QNotifyCreateOptions, 'position'> = {}) {
    Notify.create({ type: 'positive', message, caption, timeout, position, group: 'success', badgeClass: 'hidden' })
  },

  /** Gives the way to take the notice away early. */
  fail(message: string, caption = '', { timeout = 3000 }: Look = {}) {
    return Notify.create({
      type: 'negative',
      message,
      caption,
      timeout: Math.max(timeout, 3000),
      // With the keyboard on the screen, the fields lie at the bottom.
      position: globalThis.innerHeight < 500 ? 'top' : 'bottom',
      actions: [{ label: '关闭', color: 'white' }],
    })
  },
}
