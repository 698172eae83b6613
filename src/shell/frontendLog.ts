import { shallowReactive, type App } from 'vue'
import { readRecord } from '#base/storage.ts'

export interface LogEntry {
  level: 'error' | 'warning' | 'log'
  message: string
  detail: string
}

const KEPT = 100

/** The last messages, for the console on the screen. */
export const logEntries = shallowReactive<LogEntry[]>([])

export function reportFrontendLog(message: string, detail: string, level: LogEntry['level']) {
  logEntries.push({ message, detail, level })
  if (logEntries.length > KEPT) logEntries.shift()
}

/** The platform can turn on, for one merchant, a console on the screen and the log of what Vue complains about. */
export function followSwitches(app: App) {
  const { frontend, frontendLog } = readRecord('app_apply_local')?.env ?? {}
  if (frontend && Number.parseInt(String(frontendLog), 10) === 1) {
    app.config.errorHandler = (error, _, info) => reportFrontendLog(String(error), info, 'error')
    app.config.warnHandler = (message, _, trace) => reportFrontendLog(message, trace, 'warning')
  }
  if (frontend?.wechat === 'dev') import('./screenConsole.ts')
}
