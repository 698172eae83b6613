import { openDialog } from './dialog.ts'
import QuestionDialog from './QuestionDialog.vue'

export interface Question {
  /** Without it the message is the heading. */
  title?: string
  message: string
  /** Shown large, such as the change that is counted out meanwhile. */
  figure?: string
  /** The action can't be undone. */
  danger?: boolean
  /** Enter says yes at once: nothing is lost by it. */
  harmless?: boolean
  /** What is scanned meanwhile belongs to the page, such as the next customer's goods. */
  passesCodes?: boolean
  /** It is about something else than the page, which may give way to another meanwhile. */
  outlastsPage?: boolean
  ok?: string
  cancel?: string
}

export interface Field {
  value?: string
  type?: 'text' | 'textarea' | 'date'
  /** What isn't valid can't be confirmed. */
  isValid?: (text: string) => boolean
}

/** Asks before something is done; only its buttons close the question, or the signal, which means no. */
export const confirm = async (question: Question, signal?: AbortSignal) => Boolean(await openDialog<true>(QuestionDialog, question, signal))

/** Asks for a line of text; undefined when the user gives none. */
export const askText = (question: Question, field: Field = {}) => openDialog<string>(QuestionDialog, { ...question, field })
