/** Milliseconds within which only a double tap hits one spot again: on purpose, nobody taps twice that quickly what she has just seen. */
const BLIND = 280
/** Pixels between the two. */
const NEAR = 24

/** The last tap that counted. */
let last = { x: 0, y: 0, at: -Infinity }
let hit: Element | undefined
let isSecond = false
/** Whatever else belongs to the present tap, such as its click, does nothing. */
let isOver = false

/**
 * Follows the taps. The second of a double tap is meant for what the first one hit, not for what a dialog, another page or the
 * next row puts there. It begins nothing either, so that whoever goes on tapping is heard.
 */
export function watchTaps() {
  // A `pointerdown` comes before anything that the tap does, such as leaving a field.
  for (const type of ['pointerdown', 'pointerup', 'mousedown', 'click'] as const) addEventListener(type, follow, true)
}

function follow(event: PointerEvent | MouseEvent) {
  const target = event.target as Element
  if (event.type === 'pointerdown') begin(event, target)
  // Without detail it was a key that pressed the button.
  else if (event.type === 'click' && !event.detail) return void (isSecond = false)
  if (!isOver && (!isSecond || hit!.contains(target))) return
  event.preventDefault()
  event.stopPropagation()
}

function begin({ clientX: x, clientY: y, timeStamp: at }: MouseEvent, target: Element) {
  isSecond = at - last.at < BLIND && Math.hypot(x - last.x, y - last.y) < NEAR
  isOver = isSecond && !hit!.contains(target)
  if (isOver) return
  last = { x, y, at }
  hit = target.closest('button, a, label') ?? target
}

/** Whether the present tap is the second of a double tap: where it would take back what the first one did, it says nothing of its own. */
export const isSecondTap = () => isSecond

/** For what counts before the tap has ended: its click must not hit what comes there. */
export const endTap = () => {
  isOver = true
}
