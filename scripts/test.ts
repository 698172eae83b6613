// Everything that must hold before a change lands, or just the tests in files with a given name, or with a name of their own.
import { spawnSync } from 'node:child_process'
import { globSync } from 'node:fs'
import { ensureBrowser } from './browser.ts'

const wanted = process.argv.slice(2).join(' ')
const files = wanted ? globSync('{src,server,e2e}/**/*.test.ts').filter((file) => file.includes(wanted)) : []
const vitest = ['node_modules/vitest/vitest.mjs', 'run']
const build = { build: ['node_modules/vite/bin/vite.js', 'build', '--logLevel', 'warn'] }

const steps: Record<string, string[]> = wanted
  ? { ...(files.length && files.every((file) => !file.startsWith('e2e')) ? {} : build), tests: [...vitest, ...(files.length ? files : ['-t', wanted])] }
  : {
    'type check': ['node_modules/vue-tsc/bin/vue-tsc.js', '--noEmit'],
    lint: ['node_modules/oxlint/bin/oxlint', '--deny-warnings'],
    'unit tests': [...vitest, '--project', 'unit'],
    ...build,
    journeys: [...vitest, '--project', 'journeys'],
  }

ensureBrowser()
for (const [name, command] of Object.entries(steps)) {
  console.log(`\n── ${name}`)
  const { status } = spawnSync(process.execPath, command, { stdio: 'inherit' })
  if (status !== 0) {
    console.error(`\n${name} failed`)
    process.exit(1)
  }
}
