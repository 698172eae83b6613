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

  fail(message: string, caption = '', { timeout = 3000 }: Look = {}) {
    Notify.create({
      type: 'negative',
      message,
      caption,
      timeout: Math.max(timeout, 3000),
      position: 'bottom',
      actions: [{ label: '关闭', color: 'white' }],
    })
  },
}
