import { inject, nextTick, onMounted, watch, type InjectionKey, type Ref } from 'vue'
import type { QInput } from 'quasar'
import { notify } from '#base/notify.ts'
import { pressedAt, typingRests, useTypedKeys } from '#blocks/keys.ts'
import { UNREAD } from '#blocks/taps.ts'

/** Why a code was not taken. */
export interface Refusal {
  /** Nothing when she has been told already. */
  reason: string
  /** It is known what the code is, or nobody knows: nothing else is to be tried with it. */
  isCertain?: boolean
}

/** Leads whoever works at a till by keyboard from one field to the next. */
export interface Till {
  /** Takes the code of goods or of a card. */
  take?: (code: string, isTyped?: boolean) => unknown
  /** Does the page's main action. */
  go: () => void
  /** Goes to where the next thing is typed. */
  focus: () => void
  /** Goes to what was put into the cart last, and on from there. */
  enterRow: () => void
  leaveRow: (field?: HTMLElement) => void
  /** The page's cart, where it has one. */
  cart?: {
    settled: () => Promise<unknown>
    /** Goes to how many there are of what was put in last, once it is there; says whether it is. */
    enter: () => Promise<boolean>
  }
  /** The field that takes what is typed while nothing has the focus. */
  entry?: () => HTMLInputElement
  /** What it holds has been used: what is typed next takes its place. */
  useUp?: () => void
}

export const openTill: InjectionKey<Till> = Symbol('till')

/** Makes a field the entry of its page. It needn't have the focus, which would open a phone's keyboard with every scan. */
export function useEntry(input: Ref<QInput | null>, text: Ref<string>, confirm: () => void) {
  const till = inject(openTill, undefined)
  // The framework's own focus() waits for dialogs to close, and would come in the midst of typing.
  const element = () => input.value!.getNativeElement() as HTMLInputElement
  if (till) till.entry = element
  /** Several keys may come at once, and the page's text follows a moment later. */
  let newest: string | undefined
  const shown = () => newest ?? text.value
  /** It came from elsewhere, such as a fixed amount, or was used: what is typed next takes its place. */
  let isChosen = false
  /** The cashier has typed that herself. */
  let isUsed = false
  watch(text, (now) => {
    if (now === newest) return
    isChosen = document.activeElement !== element()
    isUsed = false
  }, { flush: 'sync' })
  onMounted(() => {
    element().addEventListener('focus', () => isChosen && element().select())
    // Whoever taps a digit corrects just that. A phone would leave all selected.
    element().addEventListener('pointerdown', () => {
      if (!isUsed) return
      isChosen = isUsed = false
      element().setSelectionRange(0, 0)
    })
  })
  if (till) till.useUp = () => {
    isUsed ||= !isChosen
    isChosen = true
    if (document.activeElement === element()) element().select()
  }
  /** Enter belongs to the number that was not taken. */
  let refusedUntil = 0
  const change = (typed: string, isStillChosen = false) => {
    if (element().readOnly) {
      const refused = refusedUntil = performance.now() + 2 * UNREAD
      // A scanner may halt after the first key of a code.
      return void typingRests().then(() => refused === refusedUntil && notify.fail('没有输入', '金额已经选定，请先取消选择'))
    }
    isChosen = isStillChosen
    text.value = newest = typed
    nextTick(() => (newest = undefined))
  }
  useTypedKeys({
    type: (character) => change((isChosen ? '' : shown()) + character),
    erase: () => change(shown().slice(0, -1)),
    confirm: () => pressedAt() < refusedUntil || confirm(),
    goDown: () => till?.enterRow(),
    keep() {
      const [before, wasChosen, wasRefused] = [shown(), isChosen, refusedUntil]
      // While an amount is chosen, the code has typed nothing.
      return () => element().readOnly ? (refusedUntil = wasRefused) : change(before, wasChosen)
    },
  })
}
