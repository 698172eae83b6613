import { onBeforeUnmount, onMounted, type Ref } from 'vue'

/** What a key-pad's text becomes when one of its keys is pressed. */
export function press(text: string, key: string) {
  if (key === 'delete') return text.slice(0, -1)
  if (key === 'clear') return ''
  if (key === '.') return text.includes('.') ? text : (text || '0') + '.'
  return text + key
}

interface Keys {
  type(character: string): void
  erase(): void
  confirm(): void
  /** For a pad that takes no codes: what a hand scanner types from `begin` on is undone, and its Enter confirms nothing. */
  begin?(): void
  undo?(): void
}

/** Milliseconds from one key to the next, and keys in a row, that only a hand scanner reaches. */
const QUICK = 80
const LONG = 8

/** A dialog that is closing takes no more keys. */
const closing = '[aria-modal=false]'

/** Whether a dialog or a wait lies over the page. */
export const isCovered = () => Boolean(document.querySelector(`.q-dialog:not(${closing}), .q-loading`))

/**
 * Takes what is typed on a keyboard, or by a hand scanner: it types a code and ends with Enter.
 * Fields that can be typed into and other dialogs keep their keys.
 */
export function useTypedKeys(pad: Ref<HTMLElement | null>, keys: Keys) {
  let typedAt: EventTarget | null = null
  let run = 0
  let last = 0

  function take(event: KeyboardEvent) {
    const target = event.target as HTMLElement
    const dialog = target.closest('.q-dialog')
    const own = pad.value?.closest('.q-dialog')
    if (event.ctrlKey || event.altKey || event.metaKey || event.isComposing || isField(target)) return
    // A dialog that is opening hasn't got the focus yet.
    if ((dialog && dialog !== own) || (own ? own.matches(closing) : isCovered())) return

    run = event.timeStamp - last > QUICK ? 0 : run + 1
    last = event.timeStamp
    if (!run) keys.begin?.()
    if (/^[!-~]$/.test(event.key)) {
      typedAt = target
      keys.type(event.key)
    } else if (event.key === 'Backspace') {
      keys.erase()
    } else if (event.key === 'Enter' && (typedAt === target || !target.closest('button, a'))) {
      // Otherwise Enter presses the button that one has gone to.
      typedAt = null
      if (run >= LONG && keys.undo) keys.undo()
      else keys.confirm()
    } else {
      return
    }
    event.preventDefault()
    event.stopPropagation()
  }

  onMounted(() => document.addEventListener('keydown', take, true))
  onBeforeUnmount(() => document.removeEventListener('keydown', take, true))
}

function isField(element: HTMLElement) {
  return element.matches('input:not([readonly]), textarea:not([readonly]), select') || element.isContentEditable
}

/** Who takes codes. A picker over a page comes after it. */
const takers: unknown[] = []

/**
 * Takes the codes that a hand scanner reads, unless a dialog takes them. Its Enter doesn't press the button that has the
 * focus, and what it types into a field is taken out again: it was not meant for the price just being changed.
 */
export function useHandScanner(take: (code: string) => void) {
  let code = ''
  let before = ''
  let last = 0
  // Both hold from a code's first key on: a field may take the focus while the scanner types.
  let pause = 0
  let least = 1

  function listen(event: KeyboardEvent) {
    const target = event.target as HTMLInputElement
    if (takers.at(-1) !== listen || event.ctrlKey || event.altKey || event.metaKey || event.isComposing) return
    const inField = isField(target)
    if (document.querySelector(`.q-dialog:not(${closing})${inField ? '' : ' .key-pad'}`)) return
    if (event.timeStamp - last > pause) {
      const typing = inField || Boolean(document.querySelector('.key-pad'))
      code = ''
      before = inField ? target.value : ''
      pause = typing ? QUICK : 1000
      least = typing ? LONG : 1
    }
    last = event.timeStamp

    if (/^[!-~]$/.test(event.key)) {
      code += event.key
    } else if (event.key === 'Enter' && code.length >= least) {
      if (inField) {
        target.value = before
        target.dispatchEvent(new Event('input', { bubbles: true }))
        target.blur()
      }
      event.preventDefault()
      event.stopPropagation()
      take(code)
      code = ''
      pause = 0
    }
  }

  onMounted(() => {
    takers.push(listen)
    document.addEventListener('keydown', listen, true)
  })
  onBeforeUnmount(() => {
    takers.splice(takers.indexOf(listen), 1)
    document.removeEventListener('keydown', listen, true)
  })
}
