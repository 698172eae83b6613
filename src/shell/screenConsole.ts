// A console on the screen, for terminals that have no other.
import { createApp } from 'vue'
import { reportFrontendLog, type LogEntry } from './frontendLog.ts'
import ScreenConsole from './ScreenConsole.vue'

const levels = { log: 'log', info: 'log', warn: 'warning', error: 'error' } as const

for (const [method, level] of Object.entries(levels) as [keyof typeof levels, LogEntry['level']][]) {
  // Taken before the assignment below: looked up inside the wrapper, the name would already mean
  // the wrapper, which would then call itself without end.
  const write = console[method]
  console[method] = (...values: unknown[]) => {
    write.apply(console, values)
    reportFrontendLog(values.map(textOf).join(' '), '', level)
  }
}
addEventListener('error', ({ message, filename, lineno }) => reportFrontendLog(message, `${filename}:${lineno}`, 'error'))
addEventListener('unhandledrejection', ({ reason }) => reportFrontendLog(textOf(reason), '', 'error'))

createApp(ScreenConsole).mount(document.body.appendChild(document.createElement('div')))

/**
 * JSON.stringify makes {} of a plain Error, so errors go through String, which keeps name and
 * message. An object that refers to itself makes it throw and is written as [object Object].
 */
function textOf(value: unknown) {
  if (typeof value !== 'object' || value instanceof Error) return String(value)
  try {
    return JSON.stringify(value)
  } catch {
    return String(value)
  }
}
