// Runs a TypeScript file of the project on the Node.js that it brings, after installing what is missing.
// Plain JavaScript, since the machine's own Node.js starts it.
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

process.chdir(fileURLToPath(new URL('..', import.meta.url)))

/** npm notes in node_modules what it installed last, but not what was taken away since. */
function isInstalled() {
  const installed = 'node_modules/.package-lock.json'
  if (!existsSync(installed) || !existsSync('node_modules/node/bin/node')) return false
  const wanted = JSON.parse(readFileSync('package-lock.json', 'utf8')).packages
  const present = JSON.parse(readFileSync(installed, 'utf8')).packages
  return Object.entries(wanted).every(([path, { version, optional }]) => !path || optional || (present[path]?.version === version && existsSync(path)))
    // An older Node.js leaves out what it can't run itself, such as the bundler's program.
    && readdirSync('node_modules/@rolldown').some((name) => name.startsWith('binding-'))
}

const parent = process.ppid

/** Gives the status in the end. Whoever ends this process ends what it runs. npm's end shows only in the parent: there is a shell between. */
async function run(command, args) {
  const child = spawn(command, args, { stdio: 'inherit', shell: process.platform === 'win32' })
  let isEnding = false
  const end = () => {
    isEnding = true
    child.kill()
  }
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, end)
  setInterval(() => process.ppid === parent || end(), 500).unref()
  const [status] = await once(child, 'exit')
  if (isEnding) process.exit(status ?? 1)
  return status ?? 1
}

let status = 0
// Twice at most: an installation that was broken off right before may still be clearing up, and take away what this one brings.
for (let tries = 0; tries < 2 && !isInstalled(); tries++) {
  console.log('Installing what the project is built with …')
  const newer = Number.parseInt(process.versions.node) < 24 ? ['exec', '--yes', '--ignore-scripts=false', '--package=node@24', '--', 'npm'] : []
  status = await run('npm', [...newer, 'ci', '--ignore-scripts=false', '--no-audit', '--no-fund', '--loglevel', 'error'])
}
process.exit(status || await run('node_modules/.bin/node', process.argv.slice(2)))
