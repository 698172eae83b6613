/** Milliseconds, as many as for the system's own double click, and pixels between the two taps of a double tap. */
const SOON = 500
const NEAR = 24

let last = { x: 0, y: 0, at: -Infinity }
let pause = Infinity

/** Follows the taps. A `pointerdown` comes before anything that the tap does, such as leaving a field. */
export const watchTaps = () => addEventListener('pointerdown', ({ clientX: x, clientY: y, timeStamp: at }) => {
  pause = Math.hypot(x - last.x, y - last.y) < NEAR ? at - last.at : Infinity
  last = { x, y, at }
}, true)

/** Whether the present tap is the second of a double tap: it says nothing of its own. */
export const isSecondTap = (soon = SOON) => pause < soon
