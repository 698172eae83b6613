import { onBeforeUnmount } from 'vue'
import { focusQuietly } from './lead.ts'

const waits = new Set<Promise<boolean>>()
let held: KeyboardEvent[] = []

/**
 * Keeps the keys that come before what they are for, and presses them once that is there. Otherwise the first would be lost,
 * and the rest would press something else. Without `true` they are dropped, and so they are for whoever taps something meanwhile.
 */
export async function holdKeys(ready: Promise<boolean>) {
  addEventListener('keydown', hold, true)
  addEventListener('pointerdown', letGo, true)
  waits.add(ready)
  if (!(await ready)) letGo()
  // What comes now may have to be waited for, too.
  await moment()
  waits.delete(ready)
  // Those that come meanwhile wait for their turn.
  while (!waits.size && held.length) {
    const event = held.shift()!
    pressAgain(event)
    // It may open a dialog, whose field is for the next ones.
    if (event.key === 'Enter') await moment()
  }
  if (!waits.size) letGo()
}

/** As long as the component is there that they are for. */
export const useHeldKeys = (ready: Promise<boolean>) =>
  holdKeys(Promise.race([ready, new Promise<boolean>((resolve) => onBeforeUnmount(() => resolve(false)))]))

const moment = () => new Promise((resolve) => setTimeout(resolve))

function hold(event: KeyboardEvent) {
  const { key, isTrusted, repeat, ctrlKey, altKey, metaKey } = event
  if (!isTrusted || ctrlKey || altKey || metaKey || key === 'Escape') return
  event.preventDefault()
  event.stopImmediatePropagation()
  if (!repeat) held.push(event)
}

function letGo() {
  held = []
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
