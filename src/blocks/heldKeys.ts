import { focusQuietly } from './lead.ts'

const waits = new Set<Promise<boolean>>()
let held: KeyboardEvent[] = []
/** Keys that were pressed meanwhile and are still down. */
const down = new Set<string>()

/**
 * Keeps the keys that come before what they are for, and presses them once that is there. Otherwise the first would be lost,
 * and the rest would press something else. Without `true` they are dropped, as for whoever taps something or presses Esc meanwhile.
 */
export async function holdKeys(ready: Promise<boolean>) {
  addEventListener('keydown', hold, true)
  addEventListener('pointerdown', letGo, true)
  waits.add(ready)
  const isThere = await ready
  // What comes now may have to be waited for, too.
  await moment()
  if (!waits.delete(ready)) return
  if (!isThere) return letGo()
  // Those that come meanwhile wait for their turn.
  while (!waits.size && held.length) {
    const event = held.shift()!
    pressAgain(event)
    // It may open a dialog, whose field is for the next ones.
    if (event.key === 'Enter') await moment()
  }
  if (!waits.size) letGo()
}

const moment = () => new Promise((resolve) => setTimeout(resolve))

function hold(event: KeyboardEvent) {
  const { key, isTrusted, repeat, ctrlKey, altKey, metaKey } = event
  if (!isTrusted || ctrlKey || altKey || metaKey) return
  if (key === 'Escape') return letGo()
  event.preventDefault()
  event.stopImmediatePropagation()
  if (!repeat) held.push(event)
  down.add(event.code)
  addEventListener('keyup', release, true)
}

/** It would be taken for one in the field that the key has led to by then. */
function release(event: KeyboardEvent) {
  if (event.isTrusted && down.delete(event.code)) event.stopImmediatePropagation()
  if (!down.size) removeEventListener('keyup', release, true)
}

function letGo() {
  held = []
  waits.clear()
  removeEventListener('keydown', hold, true)
  removeEventListener('pointerdown', letGo, true)
}

/** Also does what the browser does only for a real key. */
function pressAgain(event: KeyboardEvent) {
  const { key, shiftKey, timeStamp } = event
  const send = (type: string) => document.activeElement!.dispatchEvent(
    Object.defineProperty(new KeyboardEvent(type, event), 'timeStamp', { value: timeStamp }),
  )
  const field = document.activeElement as HTMLInputElement
  if (send('keydown')) {
    if (key === 'Tab') goTo(field, shiftKey ? -1 : 1)
    else if (key === 'Enter') field.form?.requestSubmit()
    else if (key === 'Backspace') document.execCommand('delete')
    else if (key.length === 1) document.execCommand('insertText', false, key)
  }
  send('keyup')
}

function goTo(from: HTMLElement, by: 1 | -1) {
  const controls = [...(from.closest('.q-dialog') ?? document).querySelectorAll<HTMLElement>('button, input, textarea, [tabindex]')]
    .filter((control) => control.tabIndex >= 0 && control.getClientRects().length)
  const next = controls.at((controls.indexOf(from) + by) % controls.length)
  if (next) focusQuietly(next)
}
