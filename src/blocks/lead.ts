const isTouched = () => !matchMedia('(pointer: fine)').matches
/** On a touch screen, a keyboard or a hand scanner has to show itself. */
let hasKeys = false

export const noteKeys = () => {
  hasKeys = true
}

/** Where the screen's own keyboard types. */
const isTypedInto = (target: EventTarget | null) => target instanceof HTMLElement && target.matches(':read-write') && target.inputMode !== 'none'

export const watchKeys = () => addEventListener('keydown', (event) => {
  const { key, target, repeat } = event
  // Whoever still holds Enter has not seen yet what it has led to.
  if (repeat && key === 'Enter' && target instanceof HTMLButtonElement) event.preventDefault()
  if (/^(Tab|Enter|Arrow.+|.)$/.test(key) && !isTypedInto(target)) noteKeys()
  if (key === 'Tab') skipClearing()
}, true)

/** Tab leads to the next field, not to the mark that empties the one just filled in: the next Enter would do that. Keys empty a field without it. */
function skipClearing() {
  for (const mark of document.querySelectorAll<HTMLElement>('.q-field__focusable-action')) mark.tabIndex = -1
}

/** Leads whoever works by keys to what comes next. */
export function lead(element: HTMLElement | null | undefined, options?: FocusOptions) {
  if (element && (hasKeys || !isTouched())) focusQuietly(element, options)
}

/** Gives the focus without opening the screen's own keyboard, which would cover the page. A tap on the field opens it. */
export function focusQuietly(element: HTMLElement, options?: FocusOptions) {
  // One that she is led to again is quiet already.
  if (isTouched() && element instanceof HTMLInputElement && element.inputMode !== 'none') {
    const { inputMode } = element
    element.inputMode = 'none'
    const over = new AbortController()
    for (const type of ['pointerdown', 'blur']) {
      element.addEventListener(type, () => {
        element.inputMode = inputMode
        over.abort()
      }, { signal: over.signal })
    }
  }
  element.focus(options)
}

/**
 * Listeners for fields in which the keys lead to a chosen number. A first click of a mouse leaves it chosen, so that it is
 * replaced by what is typed; the next sets the cursor.
 */
export function keepChosen() {
  let pointer = ''
  let clicked: EventTarget | null = null
  return {
    pointerdown: ({ pointerType }: PointerEvent) => void (pointer = pointerType),
    mousedown(event: MouseEvent) {
      const field = event.target as HTMLInputElement
      const isChosen = field === document.activeElement && field.selectionStart === 0 && field.selectionEnd === field.value.length
      if (pointer === 'mouse' && isChosen && field !== clicked) event.preventDefault()
      clicked = field
    },
    // They may choose it anew, such as a wrong one.
    keydown: () => void (clicked = null),
    focusout: ({ target }: FocusEvent) => void (target === clicked && (clicked = null)),
  }
}

/** Where Tab begins while nothing has the focus. */
export let tabsBegin: HTMLElement | undefined

/** Lets Tab lead to the first control of a part where something has to be chosen. Until then nothing has the focus: Enter would choose it. */
export function beginTabs(part: HTMLElement) {
  if (part.contains(document.activeElement)) return
  tabsBegin = part
  part.tabIndex = -1
  part.focus({ preventScroll: true })
  part.blur()
  part.removeAttribute('tabindex')
}

/** Whether a form can't be saved without something in the field. */
export const isMissing = (field: Element) => field instanceof HTMLInputElement && !field.value && field.matches('.is-required *')

/** What Tab leads to, in its order. */
export const controlsIn = (part: ParentNode) => [...part.querySelectorAll<HTMLElement>('button, input, textarea, [tabindex]')]
  .filter((control) => control.tabIndex >= 0 && control.getClientRects().length)
