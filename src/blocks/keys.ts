// What becomes of a key: first it may have to wait for what it is for (`holdKeys`, below). Then it may belong to a code that a hand
// scanner types, which goes to whoever takes codes. Everything else goes to the field that has the focus, or else to the page's pad.
import { getCurrentInstance, nextTick, onBeforeUnmount } from 'vue'
import { notify } from '#base/notify.ts'
import { controlsIn, focusQuietly, noteKeys, tabsBegin } from './lead.ts'
import { isAtWork, UNREAD } from './taps.ts'

/** What a key-pad's text becomes when one of its keys is pressed. */
export function press(text: string, key: string) {
  if (key === 'delete') return text.slice(0, -1)
  if (key === 'clear') return ''
  if (key === '.') return text.includes('.') ? text : (text || '0') + '.'
  return text + key
}

interface Pad {
  type(character: string): void
  erase(): void
  confirm(): void
  /** What ↓ leads to. */
  goDown?(): void
  /** Gives what brings the present number back. */
  keep(): () => void
}

interface Place {
  /** The dialog that it stands in. */
  dialog: () => Element | null
  take?: (code: string, field: HTMLElement) => unknown
  pad?: Pad
}

/** Milliseconds from one key to the next, on average: a hand scanner needs a few, somebody who types fast 60. */
const QUICK = 40
/** A busy terminal or a wireless scanner may halt in the midst of a code. */
const HALT = 100
const SHORTEST = 3
/** Its Enter may come later still after so many keys: nobody types them that quickly. */
const LATE = 1000
const CERTAIN = 5

const places: Place[] = []
/** What was typed without a pause; a code, when it was as quick as only a hand scanner types. */
let code = ''
let began = 0
let last = performance.now()
/** A code may have begun before anybody heard it: its rest would be another one. */
let isRest = true
/** Takes out what a code has typed where it doesn't belong: in a field or a pad. */
const undo = new Map<HTMLElement | Pad, () => void>()
let typedAt: EventTarget | null = null
/** Keys as quick as a scanner's, until it is known whether they are a code: a slow terminal takes its time to show each. */
let held: { text: string; place: HTMLInputElement | Pad; timer: ReturnType<typeof setTimeout> } | undefined

/**
 * Takes the codes that a hand scanner reads, as long as no newer dialog is open. Called by a page, or by what stands in a
 * dialog. A single field takes them with `data-codes`, one with `data-entry` keeps the focus while they go to the page. Anywhere else a code does nothing but say so, and its Enter presses nothing.
 * A dialog with `data-codes-pass` leaves them to what is under it, and also what is typed. `take` is told where the focus was.
 */
export const useHandScanner = (take: (code: string, field: HTMLElement) => unknown) => usePlace({ take })

/** Gives a key-pad what is typed outside of fields. */
export const useTypedKeys = (pad: Pad) => usePlace({ pad })

function usePlace(part: Omit<Place, 'dialog'>) {
  const { proxy } = getCurrentInstance()!
  const place = {
    ...part,
    dialog() {
      const element: Node | null = proxy!.$el
      return (element instanceof Element ? element : element?.parentElement)?.closest('.q-dialog') ?? null
    },
  }
  if (!places.length) {
    document.addEventListener('keydown', listen, true)
    document.addEventListener('pointerdown', release, true)
  }
  places.push(place)
  onBeforeUnmount(() => {
    places.splice(places.indexOf(place), 1)
    if (places.length) return
    document.removeEventListener('keydown', listen, true)
    document.removeEventListener('pointerdown', release, true)
  })
}

/** The newest that stands in the dialog on top or, without a dialog, on the page. None, while everything waits. */
function newest<Part extends 'take' | 'pad'>(part: Part) {
  if (document.querySelector('.q-loading:not([class*=leave])')) return
  const open = [...document.querySelectorAll('.q-dialog[aria-modal=true]')]
  const dialog = open.filter((each) => !each.querySelector('[data-codes-pass]')).at(-1) ?? null
  return places.filter((place) => place[part] && place.dialog() === dialog).at(-1)?.[part]
}

/** Waits until it is known whether what was typed last is the beginning of a code. */
export async function typingRests() {
  let seen
  while (seen !== last) {
    seen = last
    await new Promise((resolve) => setTimeout(resolve, HALT))
  }
}

function listen(event: KeyboardEvent) {
  const { key, repeat, timeStamp } = event
  if (key === 'Shift') return
  if (event.ctrlKey || event.altKey || event.metaKey || event.isComposing) return release()
  // Its own end comes to where it has gone down.
  if (event.isTrusted && !repeat) down.delete(event.code)
  if (repeat || timeStamp - last > haltBefore(key, code.length)) {
    release()
    code = ''
    undo.clear()
    isRest = false
  }
  const wasQuick = last - began <= QUICK * (code.length - 1)
  last = timeStamp
  if (isRest) {
    if (key === 'Enter') {
      isRest = false
      notify.fail('没有读取', '请再扫一次')
    }
    return stop(event)
  }
  // What is known to be of a code is typed nowhere: a field that gets and loses it at once would keep it.
  if (isOfCode && key !== 'Enter') {
    if (!code) began = timeStamp
    if (key.length === 1) code += key
    return stop(event)
  }

  const target = event.target as HTMLInputElement
  // An amount takes no letters: they are the page's. What comes as quickly after one may be of the same code.
  const isForPad = /^[a-z]$/i.test(key) || (key.length === 1 && held && !(held.place instanceof HTMLElement))
  const inField = target.matches(':read-write') && !(target.type === 'number' && isForPad)
  // A letter that is held a little long is one.
  const pad = inField || (repeat && isForPad) ? undefined : newest('pad')
  if (key.length === 1 && (code || key !== ' ')) {
    const place = inField ? target : pad
    if (place && !undo.has(place)) undo.set(place, pad ? pad.keep() : keepText(target))
    if (!code) began = timeStamp
    code += key
    const isQuick = timeStamp - began <= QUICK * (code.length - 1)
    // A field shows the first key as it comes, unless most of what comes there are codes.
    if (inField && (!isQuick || (code.length === 1 && !isEntry(target)) || target.isContentEditable)) return release()
    if (!inField) typedAt = target
    if (place) hold(key, place)
    if (!isQuick) release()
    // Without a pad, too: a list of choices would jump to another one.
    return stop(event)
  }
  if (key === 'Enter' && code.length >= SHORTEST && wasQuick) {
    if (finish(target)) return
    document.addEventListener('keyup', stop, { capture: true, once: true })
    return stop(event)
  }
  release()
  // What comes right after a number and its Enter is a code of its own. Some scanners press CapsLock in the midst of one.
  if (key === 'Enter') {
    code = ''
    undo.clear()
  }
  if (key === 'Backspace' && pad) {
    pad.erase()
  } else if (key === 'ArrowDown' && pad?.goDown && (target.tabIndex < 0 || target.closest('[data-codes-pass]'))) {
    pad.goDown()
  } else if (key === 'Enter' && pad && (typedAt === target || !target.matches('button, a, [role=tab], [role=combobox], [role=listbox], [role=listbox] *'))) {
    // Otherwise Enter presses the button or chooses in the list that one has gone to by keys: a click leaves the focus within the button.
    typedAt = null
    pad.confirm()
  } else {
    return
  }
  stop(event)
}

const haltBefore = (key: string, length: number) => key === 'Enter' && length >= CERTAIN ? LATE : HALT

function hold(key: string, place: HTMLInputElement | Pad) {
  if (held?.place !== place) release()
  clearTimeout(held?.timer)
  held = { text: (held?.text ?? '') + key, place, timer: setTimeout(release, code.length > 1 ? HALT : QUICK) }
}

/** Types what was held. */
function release() {
  if (!held) return
  const { text, place, timer } = held
  held = undefined
  clearTimeout(timer)
  if (!(place instanceof HTMLElement)) for (const key of text) place.type(key)
  // As if typed: over what is selected, and a field that is left then knows that it was changed.
  else if (document.activeElement === place) document.execCommand('insertText', false, text)
  else write(place, 'value', place.value + text)
}

function stop(event: Event) {
  event.preventDefault()
  event.stopPropagation()
}

/** Gives true when the field takes the code itself; its Enter then searches or submits. */
function finish(field: HTMLInputElement) {
  noteKeys()
  const read = code
  code = ''
  typedAt = null
  clearTimeout(held?.timer)
  held = undefined
  const isForField = 'codes' in field.dataset
  if (isForField) undo.delete(field)
  // A pad that shows a field's text has kept what the field had got of the code.
  for (const takeOut of [...undo.values()].reverse()) takeOut()
  undo.clear()
  if (isForField) {
    write(field, 'value', read)
    return true
  }
  if (early) early.push(read)
  else give(read, field)
}

function give(read: string, field: HTMLElement) {
  const take = newest('take')
  // Whoever hears the scanner would take it for read.
  if (!take) return notify.fail('没有读取', `${read}，请先完成屏幕上的操作`)
  if (!isEntry(field) && !field.closest('[data-codes-pass]')) field.blur()
  take(read, field)
}

/** Codes for a page that is still on its way. */
let early: string[] | undefined

export const awaitPage = () => void (early ??= [])

export async function pageCame() {
  await nextTick()
  const codes = early ?? []
  early = undefined
  for (const each of codes) give(each, document.activeElement as HTMLElement)
}

const isEntry = (field: HTMLElement) => 'entry' in field.dataset

function keepText(field: HTMLInputElement) {
  const part = field.isContentEditable ? 'innerHTML' : 'value'
  const before = field[part]
  return () => write(field, part, before)
}

function write(field: HTMLInputElement, part: 'innerHTML' | 'value', text: string) {
  field[part] = text
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

/** What the keys wait for, and those that do. */
const waits = new Map<Promise<boolean | 'next'>, { letCodes: boolean; inDialog: boolean }>()
const areAll = (kind: 'letCodes' | 'inDialog') => waits.size > 0 && [...waits.values()].every((wait) => wait[kind])
let waiting: (KeyboardEvent | MouseEvent)[] = []
const keyOf = (event?: Event) => event instanceof KeyboardEvent ? event.key : undefined
/** Keys that were pressed meanwhile and are still down. */
const down = new Set<string>()
/** Those of them that belong to whole codes, and whether the one that is just pressed again does. */
const ofCodes = new WeakSet<Event>()
let isOfCode = false

/**
 * Keeps the keys that come before what they are for, and presses them once that is there. Otherwise the first would be lost, and the
 * rest would press something else. With `false`, or if that fails, only codes are: the scanner has said that they were read. Whoever
 * presses Esc or taps something meanwhile drops them, too; only what is tapped within `data-in-turn` waits among them. With `next`,
 * the last customer's sale is over: what was typed is the next one's, where a pad takes it; a mere Enter isn't. With `letCodes`,
 * whoever takes codes has an order of their own for them. With `inDialog`, a dialog says what is waited for: its own buttons can be
 * tapped, and reached by keys until something is typed. If that fails, what is typed before one can have read it isn't for the dialog.
 */
export async function holdKeys(ready: Promise<boolean | 'next'>, letCodes = false, inDialog = false) {
  addEventListener('keydown', keep, true)
  addEventListener('pointerdown', letGoByTap, true)
  for (const type of ['mousedown', 'click'] as const) addEventListener(type, keepTap, true)
  waits.set(ready, { letCodes, inDialog })
  let isThere: boolean | 'next' = false
  try {
    isThere = await ready
  } finally {
    await giveBack(ready, isThere)
  }
}

async function giveBack(ready: Promise<boolean | 'next'>, isThere: boolean | 'next') {
  // What comes now may have to be waited for, too.
  await moment()
  const isUnread = !isThere && waits.get(ready)?.inDialog
  // What is just being scanned, or typed for something else, is not cut in two.
  for (let count = isUnread ? -1 : 0; isThere !== true && count < waiting.length; await moment(isUnread ? UNREAD : HALT)) count = waiting.length
  if (!waits.delete(ready)) return
  if (!isThere || (isThere === 'next' && !waits.size && !newest('pad'))) drop()
  if (isThere === 'next') waiting = waiting.filter((event, index) => keyOf(event) !== 'Enter' || /^(.|CapsLock)$/.test(`${keyOf(waiting[index - 1])}`))
  // Those that come meanwhile wait for their turn.
  while (!waits.size && waiting.length) {
    const event = waiting.shift()!
    pressAgain(event)
    // It may open a dialog, whose field is for the next ones. Any other is shown before the next: a field may miss two changes in one.
    await (keyOf(event) === 'Enter' ? moment() : nextTick())
  }
  if (!waits.size) letGo()
  else giveCodes()
}

/** Those who are still waited for may take codes at once. */
function giveCodes() {
  const isWhole = waiting.length > 0 && waiting.every((event) => ofCodes.has(event)) && keyOf(waiting.at(-1)) === 'Enter'
  if (isWhole && areAll('letCodes')) pressAll()
}

/** Keeps only codes, and tells what else was typed. */
function drop(least?: number) {
  const codes = codesIn(waiting, least)
  const typed = waiting.filter((event) => !codes.includes(event)).map((event) => keyOf(event)?.length === 1 ? keyOf(event) : ' ').join('').trim()
  waiting = codes
  if (typed) notify.fail('没有输入', typed)
}

/** One that is just being read is not cut in two: its first part counts, too, from `least` keys on. */
function codesIn(events: typeof waiting, least = 2) {
  // The first may have begun before it had to wait.
  let run = { events: [] as typeof waiting, length: code.length, began, last, isWhole: false }
  const runs = [run]
  for (const event of events) {
    const [key, { timeStamp }] = [keyOf(event), event]
    if (!key) continue
    if (run.isWhole || timeStamp - run.last > haltBefore(key, run.length)) runs.push(run = { events: [], length: 0, began, last, isWhole: false })
    run.events.push(event)
    run.isWhole = key === 'Enter'
    if (run.isWhole) continue
    if (!run.length) run.began = timeStamp
    if (key.length === 1) run.length++
    run.last = timeStamp
  }
  const isCode = ({ length, began, last, isWhole }: typeof run, index: number) =>
    (isWhole ? length >= SHORTEST : index === runs.length - 1 && length >= least) && last - began <= QUICK * (length - 1)
  return runs.filter(isCode).flatMap((each) => each.events)
}

const moment = (time = 0) => new Promise((resolve) => setTimeout(resolve, time))

function keep(event: KeyboardEvent) {
  const { key, isTrusted, repeat, ctrlKey, altKey, metaKey } = event
  if (!isTrusted || ctrlKey || altKey || metaKey) return
  if (key === 'Escape') return letGo()
  if (!waiting.length && areAll('inDialog') && !/^(\S|ArrowDown)$/.test(key)) return
  event.preventDefault()
  event.stopImmediatePropagation()
  if (!repeat) waiting.push(event)
  down.add(event.code)
  addEventListener('keyup', keepUp, true)
  if (key !== 'Enter') return
  for (const each of codesIn(waiting)) ofCodes.add(each)
  giveCodes()
}

/** Whether what is tapped comes after the keys that wait. */
const isInTurn = ({ target }: Event) => waiting.length > 0 && target instanceof Element && target.closest('[data-in-turn]') !== null

/** Nor does it take the focus from where the keys before it belong. */
function keepTap(event: MouseEvent) {
  if (!event.isTrusted || event.defaultPrevented || !isInTurn(event)) return
  stop(event)
  if (event.type === 'click') waiting.push(event)
}

/** It would be taken for one in the field that the key has led to by then. */
function keepUp(event: KeyboardEvent) {
  if (event.isTrusted && down.delete(event.code)) event.stopImmediatePropagation()
  if (!down.size) removeEventListener('keyup', keepUp, true)
}

/** Whoever taps again what she is waiting for takes nothing back. */
const isImpatient = ({ target }: Event) => {
  const control = target instanceof Element && target.closest('button, .q-loading')
  return control && (control.matches('.q-loading') || isAtWork(control))
}

function letGoByTap(tap: Event) {
  if (!isInTurn(tap) && !isImpatient(tap) && !areAll('inDialog')) letGo()
}

/** Gives what waits to the page as it is now: only the codes. */
export function letGo() {
  // Of a code that is just being read there may be one key as yet.
  drop(performance.now() - (waiting.at(-1)?.timeStamp ?? 0) < HALT ? 1 : undefined)
  waits.clear()
  removeEventListener('keydown', keep, true)
  removeEventListener('pointerdown', letGoByTap, true)
  for (const type of ['mousedown', 'click'] as const) removeEventListener(type, keepTap, true)
  pressAll()
}

const pressAll = () => waiting.splice(0).forEach(pressAgain)

let pressed: number | undefined
/** When the key or tap came that is just having its effect: it may have waited. */
export const pressedAt = () => pressed ?? performance.now()

function pressAgain(event: KeyboardEvent | MouseEvent) {
  pressed = event.timeStamp
  isOfCode = ofCodes.has(event)
  if (event instanceof KeyboardEvent) typeAgain(event)
  else tapAgain(event.target as Element)
  pressed = undefined
  isOfCode = false
}

/** Also does what the browser does only for a real key. */
function typeAgain(event: KeyboardEvent) {
  const { key, shiftKey, timeStamp } = event
  const send = (type: string) => document.activeElement!.dispatchEvent(
    Object.defineProperty(new KeyboardEvent(type, event), 'timeStamp', { value: timeStamp }),
  )
  const field = document.activeElement as HTMLInputElement
  if (send('keydown')) {
    if (key === 'Tab') goTo(field, shiftKey ? -1 : 1)
    else if (key === 'Enter' && field.matches('button, a')) field.click()
    else if (key === 'Enter') field.form?.requestSubmit()
    else if (key === 'Backspace') document.execCommand('delete')
    else if (key.length === 1) document.execCommand('insertText', false, key)
  }
  send('keyup')
}

function tapAgain(target: Element) {
  const control = target.closest<HTMLElement>('button, input, a, label, [role=listitem]')
  // The keys before it may have opened a dialog or taken it away.
  if (!control?.isConnected || document.querySelector('.q-dialog[aria-modal=true]')) return
  release()
  // A field that is left saves what was typed.
  focusQuietly(control)
  control.click()
}

function goTo(from: HTMLElement, by: 1 | -1) {
  const controls = controlsIn(from.closest('.q-dialog') ?? document)
  const next = (from === document.body && controls.find((control) => tabsBegin?.contains(control))) || controls.at((controls.indexOf(from) + by) % controls.length)
  if (next) focusQuietly(next)
}
