// Everything that must hold before a change lands.
import { spawnSync } from 'node:child_process'
import { ensureBrowser } from './browser.ts'

const steps: Record<string, string[]> = {
  'type check': ['node_modules/vue-tsc/bin/vue-tsc.js', '--noEmit'],
  lint: ['node_modules/oxlint/bin/oxlint', '--deny-warnings'],
  'unit tests': ['node_modules/vitest/vitest.mjs', 'run', '--project', 'unit'],
  build: ['node_modules/vite/bin/vite.js', 'build', '--logLevel', 'warn'],
  journeys: ['node_modules/vitest/vitest.mjs', 'run', '--project', 'journeys'],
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
