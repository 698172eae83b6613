/** Milliseconds within which nobody has seen what has come under her finger, or has read what can't be taken back. */
const UNSEEN = 350
export const UNREAD = 700
const GRAVE = '.bg-negative, .word-button'
/** Whoever goes on in one place, such as from bin to bin, taps no quicker than that; a double tap is. */
const DOUBLE = 280
/** Pixels between taps that are meant for one place. */
const NEAR = 24

const CONTROLS = 'button, a, label, summary, input, textarea, [role=button], [role=checkbox], [role=radio], [role=switch], [role=tab], [role=option], .q-item, li, [role=listitem]'
const STATES = ['aria-label', 'aria-pressed', 'aria-checked', 'aria-selected', 'aria-expanded']

interface Tapped { control?: Element | null; says?: string; isBusy?: boolean }

/** The last tap that counted, and what it hit. */
let last = { x: -Infinity, y: 0, at: -Infinity }
let hit: Tapped = {}
/** What stands there now, when it came or changed, and how long it then takes no tap. */
let shown = hit
let since = -Infinity
let wait = 0
/** Another one than before, not the same with other words. */
let isOther = false

/** When the page changed after the last look at it. */
let changed: number | undefined
/** Rows that have just moved. */
let moved: LayoutShift[] = []
let shifts: PerformanceObserver
/** Whatever else belongs to the present tap, such as its click, does nothing. */
let isOver = false

interface LayoutShift extends PerformanceEntry {
  sources: { node: Node | null; currentRect: DOMRect }[]
}

/**
 * What has just appeared under the finger takes no tap: it was meant for what stood there before. What stands there unchanged
 * always does.
 */
export function watchTaps() {
  // A `pointerdown` comes before anything that the tap does, such as leaving a field.
  for (const type of ['pointerdown', 'pointerup', 'mousedown', 'click'] as const) addEventListener(type, follow, true)
  // Whoever scrolls sees what comes.
  for (const type of ['pointercancel', 'wheel']) addEventListener(type, () => (last.x = -Infinity), { capture: true, passive: true })
  new MutationObserver(() => {
    if (changed === undefined) requestAnimationFrame(look)
    changed = performance.now()
  }).observe(document.body, { subtree: true, childList: true, characterData: true, attributeFilter: ['class', 'style', ...STATES] })
  shifts = new PerformanceObserver((list) => note(list.getEntries()))
  shifts.observe({ type: 'layout-shift' })
}

function note(entries: PerformanceEntryList) {
  if (entries.length) moved = entries as LayoutShift[]
}

function read(element: Element | null): Tapped {
  const control = element?.closest(CONTROLS)
  if (!control) return {}
  const states = [(control as HTMLInputElement).checked, ...STATES.map((name) => control.getAttribute(name))]
  return {
    control,
    // Figures may change while one taps: a count, a sum, seconds.
    says: [control.matches('label') || control.textContent, ...states].join().replace(/[\d.]+/g, ''),
    isBusy: control.matches('[aria-disabled=true]:not([disabled])') || Boolean(control.querySelector('.q-btn__content--hidden')),
  }
}

function look() {
  if (changed === undefined) return
  const now = last.x < 0 ? shown : read(document.elementFromPoint(last.x, last.y))
  if (now.control !== shown.control || now.says !== shown.says || now.isBusy !== shown.isBusy) {
    since = changed
    wait = shown.isBusy || now.control?.matches(GRAVE) ? UNREAD : UNSEEN
    isOther = now.control !== shown.control
    shown = now
  }
  changed = undefined
}

function follow(event: PointerEvent | MouseEvent) {
  const target = event.target as Element
  // Without detail it was a key that pressed the button.
  if (event.type === 'click' && !event.detail) return
  look()
  if (event.type === 'pointerdown') begin(event, target)
  // It came while the finger lay there.
  else if (since >= last.at && !(isOther && hit.control?.contains(target))) isOver = true
  if (!isOver) return
  event.preventDefault()
  event.stopPropagation()
}

function begin({ clientX: x, clientY: y, timeStamp: at }: MouseEvent, target: Element) {
  const now = read(target)
  const isNear = Math.hypot(x - last.x, y - last.y) < NEAR
  const isNext = isNear && at - last.at >= DOUBLE && isRepeated(now)
  isOver = !isNext && (isNear && at - since < wait && (isOther || now.control === shown.control) || hasMoved(target, at))
  // She goes on tapping, and hasn't looked yet.
  if (isOver) return void (isNear && (since = at))
  last = { x, y, at }
  const box = now.control?.getBoundingClientRect()
  if (box) {
    // A finger also hits what it only nearly does.
    last.x = Math.min(Math.max(x, box.left + 1), box.right - 1)
    last.y = Math.min(Math.max(y, box.top + 1), box.bottom - 1)
  }
  shown = hit = now
  since = -Infinity
}

/** The same again, such as the next row's bin, where the one before has gone at once. */
const isRepeated = ({ control, says }: Tapped) =>
  control !== hit.control && says === hit.says && !control?.matches(GRAVE) && !hit.control?.getClientRects().length && since - last.at < DOUBLE

function hasMoved(target: Element, at: number) {
  note(shifts.takeRecords())
  const row = target.closest('li, [role=listitem]')
  return row !== null && moved.some(({ startTime, sources }) => at - startTime < UNSEEN && sources.some(({ node, currentRect }) =>
    // The browser names only the first of many.
    node?.contains(row) || (node?.parentNode === row.parentNode && row.getBoundingClientRect().top >= currentRect.top)))
}
