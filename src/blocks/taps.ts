/** Milliseconds within which nobody has seen yet what has come under her finger. */
export const UNSEEN = 350
/** The same before she has read a question, what is done at once, or what her own tap has changed: another would only undo that. */
export const UNREAD = 700
const GRAVE = '.small-dialog button, .bg-negative, .word-button, .card > .bg-primary'
/** Closes what her own tap has opened. */
const CLOSES = '[aria-label=关闭]'
/** Whoever goes on in one place, such as from bin to bin, taps no quicker than that; a double tap is. */
const DOUBLE = 280
/** A tap that comes sooner after a button's work was to hurry it. */
const READY = 100
/** What moves so soon after a tap does so because of it, also on a slow line. */
const ASKED = 1000
/** Pixels between taps that are meant for one place. */
const NEAR = 24

const CONTROLS = 'button, a, label, summary, input, textarea, .q-item, li, [role=listitem], [role=button], [role=checkbox], [role=radio], [role=switch], [role=tab]'
const STATES = ['aria-label', 'aria-pressed', 'aria-checked', 'aria-selected', 'aria-expanded']
/** What another tap only switches back. */
const SWITCHES = '[aria-pressed], [aria-checked], [aria-expanded], [type=checkbox]'

/** What can be pressed in a place, and what it says. */
interface Control { element?: Element; says?: string }

const ROWS = 'li, [role=listitem]'

interface LayoutShift extends PerformanceEntry {
  sources: { node: Node | null; currentRect: DOMRect }[]
}

/** The last tap that counted, what it hit, and when that has come to say something else. */
let last = { x: -Infinity, y: 0, at: -Infinity }
let hit: Control = {}
/** What that said then. */
let said: string | undefined
/** What that stood in, even if it has gone since. */
let around: EventTarget[] = []
let turned = -Infinity
/** What is in its place now, and when it came there. */
let shown = hit
let arrived = -Infinity
/** From when on she may be looking: a tap that it doesn't take puts that off. */
let came = -Infinity

/** When the page changed, if nobody has looked since. */
let changed: number | undefined
/** The last rows that moved. */
let moved: LayoutShift[] = []
let shifts: PerformanceObserver
/** The present tap does nothing, nor does what belongs to it, such as its click. */
let isOver = false

/**
 * What has just appeared under the finger takes no tap: that was meant for what stood there before. What stands there unchanged
 * always does.
 */
export function watchTaps() {
  // A `pointerdown` comes before anything that the tap does, such as leaving a field.
  for (const type of ['pointerdown', 'pointerup', 'mousedown', 'click'] as const) addEventListener(type, follow, true)
  addEventListener('scroll', () => kept.forEach(keepHeight), { capture: true, passive: true })
  // Whoever scrolls sees what comes.
  for (const type of ['pointercancel', 'wheel']) addEventListener(type, () => (last.x = -Infinity), { capture: true, passive: true })
  new MutationObserver(() => {
    if (changed === undefined) requestAnimationFrame(look)
    changed = performance.now()
    // At once: a quick answer may end a button's work before the next frame.
    const { says } = controlOf(hit.element)
    if (says !== hit.says) [hit.says, turned] = [says, changed]
  }).observe(document.body, { subtree: true, childList: true, characterData: true, attributeFilter: ['class', 'style', 'aria-disabled', ...STATES] })
  shifts = new PerformanceObserver((list) => note(list.getEntries()))
  shifts.observe({ type: 'layout-shift' })
}

function note(entries: PerformanceEntryList) {
  moved = [...moved, ...entries as LayoutShift[]].slice(-5)
}

export const isAtWork = (control: Element) =>
  control.matches('[aria-disabled=true]:not([disabled])') || control.querySelector('.q-btn__content--hidden') !== null

function controlOf(target?: Element | null): Control {
  const element = target?.closest(CONTROLS)
  if (!element) return {}
  // A field may say what is wrong with it.
  const words = element.matches('label') || element.textContent
  const says = [words, isAtWork(element), (element as HTMLInputElement).checked, ...STATES.map((name) => element.getAttribute(name))].join()
  // Figures may change while one taps: a count, a sum, seconds.
  return { element, says: says.replace(/[\d.]+/g, '') }
}

function look() {
  if (changed === undefined) return
  if (last.x >= 0) {
    const now = controlOf(document.elementFromPoint(last.x, last.y))
    if (now.element !== hit.element && (now.element !== shown.element || now.says !== shown.says)) came = arrived = changed
    shown = now
  }
  changed = undefined
}

const since = ({ element }: Control) => element === hit.element ? turned : came

function follow(event: PointerEvent | MouseEvent) {
  const target = event.target as Element
  const row = target.closest(ROWS)
  if (event.type === 'pointerdown' && row) keepRows(row)
  else if (event.type === 'click' && !row && target.closest(CONTROLS)) letShrink()
  // Without detail it was a key that pressed the button.
  if (event.type === 'click' && !event.detail) return
  look()
  if (event.type === 'pointerdown') begin(event, target)
  // It came while the finger lay there. What she has pressed may change by that alone, such as when it leaves a field.
  else if (came >= last.at && !hit.element?.contains(target)) isOver = true
  if (!isOver) return
  event.preventDefault()
  event.stopPropagation()
}

function begin(event: MouseEvent, target: Element) {
  const { clientX: x, clientY: y, timeStamp: at } = event
  const now = controlOf(target)
  const isNear = Math.hypot(x - last.x, y - last.y) < NEAR
  // To open a row only shows it, even if there is a question before.
  const isToShow = hit.element?.matches('.paged-row-text') && now.element?.matches('[data-autofocus]')
  const isGrave = now.element === hit.element || (now.element?.matches(`${GRAVE}, ${CLOSES}`) && !isToShow)
  // What her tap brings at once is what she expects: only a double tap isn't meant for it.
  const age = (time: number) => at - (!isGrave && time - last.at < DOUBLE ? Math.min(time, last.at) : time)
  const isNew = isNear && (now.element === hit.element ? isTooSoon(now, at) : age(since(now)) < (isGrave ? UNREAD : UNSEEN))
  isOver = !(isNear && isNext(now, at)) && (isNew || hasMoved(target, age))
  if (isOver) {
    // She taps on without looking, and has seen it in the end.
    if (isNew) came = Math.min(at, arrived + UNSEEN)
    return
  }
  last = { x, y, at }
  around = event.composedPath()
  shown = hit = now
  said = now.says
  turned = came = -Infinity
  if (!now.element) return
  // A finger also hits what it only nearly does.
  const { left, right, top, bottom } = now.element.getBoundingClientRect()
  last.x = Math.min(Math.max(x, left + 1), right - 1)
  last.y = Math.min(Math.max(y, top + 1), bottom - 1)
}

/** Whether she can't mean yet what her own tap has changed. */
function isTooSoon({ element, says }: Control, at: number) {
  if (turned < last.at) return false
  const isSwitch = element?.matches(SWITCHES) || (element?.matches('label') && element.querySelector(SWITCHES))
  // It is as it was, once it has been at work.
  const isReady = says === said && at - turned >= READY
  return isReady || (isSwitch && turned - last.at < DOUBLE) ? at - last.at < DOUBLE : at - turned < UNREAD
}

/** How far an element has to go up so that it doesn't lie where she has just tapped. */
export function wayFromTap(element: Element) {
  const { left, right, top, bottom } = element.getBoundingClientRect()
  const isThere = last.x > left - NEAR && last.x < right + NEAR && last.y > top - NEAR && last.y < bottom + NEAR
  return isThere ? bottom + NEAR - last.y : 0
}

/** The same sign again, such as the next row's bin, once the one before has gone at her tap. */
const isNext = ({ element, says }: Control, at: number) =>
  at - last.at >= DOUBLE && came - last.at < DOUBLE && element !== hit.element && says === hit.says && !element?.matches(GRAVE) && !hit.element?.getClientRects().length

/** Whether the row has just moved there, also where she hasn't tapped before. To unfold another one does no harm. */
function hasMoved(target: Element, age: (time: number) => number) {
  note(shifts.takeRecords())
  const row = target.closest(ROWS)
  if (!row || target.closest('[aria-expanded]')) return false
  // Whoever has just chosen what the list shows, such as a kind of goods, means what has come.
  const isAsked = (time: number) => time - last.at < ASKED && !around.includes(row.parentNode!)
  return moved.some(({ startTime, sources }) => age(startTime) < UNSEEN && !isAsked(startTime) && sources.some(({ node, currentRect }) =>
    // Of many rows the browser names only the first.
    node?.contains(row) || (node?.parentNode === row.parentNode && row.getBoundingClientRect().top >= currentRect.top)))
}

/** Pages and lists that get no shorter for now. */
const kept = new Set<HTMLElement>()

function keepHeight(content: HTMLElement) {
  const box = content === document.body ? document.documentElement : content.parentElement
  if (box) content.style.minHeight = `${box.scrollTop + box.clientHeight}px`
}

/** At the end of a list, one row less would draw those above it under the finger, in place of the next one. */
function keepRows(row: Element) {
  for (let box = row.parentElement; box; box = box.parentElement) {
    const content = box === document.documentElement ? document.body : box.childElementCount === 1 && box.firstElementChild
    if (box.scrollTop && content) kept.add(content as HTMLElement)
  }
  kept.forEach(keepHeight)
}

function letShrink() {
  for (const content of kept) content.style.minHeight = ''
  kept.clear()
}
