import { Dialog, type QDialogOptions } from 'quasar'

export interface Question {
  title?: string
  message: string
  /** The action can't be undone. */
  danger?: boolean
  ok?: string
  cancel?: string
}

/** Asks before something is done; only its buttons close the question. */
export function confirm({ title = '提示', message, danger, ok = '确定', cancel = '取消' }: Question) {
  return ask<boolean>(
    { title, message, ok: { label: ok, unelevated: true, color: danger ? 'negative' : 'primary' }, cancel: { label: cancel, flat: true } },
    () => true,
    false,
  )
}

interface Field {
  value?: string
  type?: 'text' | 'textarea' | 'date'
  /** What isn't valid can't be confirmed. */
  isValid?: (text: string) => boolean
}

/** Asks for a line of text; undefined when the user gives none. */
export function askText({ title = '提示', message, ok = '确定', cancel = '取消' }: Question, { value = '', type = 'text', isValid }: Field = {}) {
  const prompt = { model: value, type, isValid, outlined: true, 'aria-label': title }
  return ask<string | undefined>(
    { title, message, prompt, ok: { label: ok, unelevated: true }, cancel: { label: cancel, flat: true } },
    (text: string) => text.trim(),
    undefined,
  )
}

function ask<Answer>(options: QDialogOptions, accepted: (value: any) => Answer, otherwise: Answer) {
  return new Promise<Answer>((resolve) => {
    Dialog.create({ persistent: true, ...options })
      .onOk((value) => resolve(accepted(value)))
      .onDismiss(() => resolve(otherwise))
  })
}
