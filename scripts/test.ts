// Everything that must hold before a change lands; only types and lint; or just the tests in files of a given name, or that hold the given text.
import { spawnSync } from 'node:child_process'
import { globSync, readFileSync } from 'node:fs'
import { ensureBrowser } from './browser.ts'

const wanted = process.argv.slice(2).join(' ')
/**
 * This and the build below must stand above steps: testsOf reads them while steps is being
 * computed.
 */
const vitest = ['node_modules/vitest/vitest.mjs', 'run']
const checks = {
  'type check': ['node_modules/vue-tsc/bin/vue-tsc.js', '--noEmit'],
  lint: ['node_modules/oxlint/bin/oxlint', '--deny-warnings'],
}
const build = { build: ['node_modules/vite/bin/vite.js', 'build', '--logLevel', 'warn'] }

/**
 * No argument leaves wanted empty and runs everything, in the order of the keys.
 */
const steps: Record<string, string[]> = wanted === '--quick' ? checks
  : wanted ? testsOf(wanted)
  : { ...checks, 'unit tests': [...vitest, '--project', 'unit'], ...build, journeys: [...vitest, '--project', 'journeys'] }

// Journeys are what needs the browser, and they always come with a build.
if ('build' in steps) {
  try {
    ensureBrowser()
  } catch (error) {
    stop((error as Error).message)
  }
}

for (const [name, command] of Object.entries(steps)) {
  console.log(`\n── ${name}`)
  const { status } = spawnSync(process.execPath, command, { stdio: 'inherit' })
  // A step ended by a signal has the status null, which counts as failed too.
  if (status !== 0) stop(`\n${name} failed`)
}

/**
 * File names win: contents are searched only if no path contains the text. 'widgets' finds
 * e2e/widgets.test.ts, so the build runs first; for files outside e2e the spread of false adds no
 * build.
 */
function testsOf(name: string) {
  const all = globSync('{src,server,e2e}/**/*.test.ts')
  const named = all.filter((file) => file.includes(name))
  const files = named.length ? named : all.filter((file) => readFileSync(file, 'utf8').includes(name))
  if (!files.length) stop(`No test is called ${name}.`)
  return { ...(files.some((file) => file.startsWith('e2e')) && build), tests: [...vitest, ...files] }
}

function stop(reason: string): never {
  console.error(reason)
  process.exit(1)
}
