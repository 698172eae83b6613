// Runs a TypeScript file of the project on the Node.js that it brings, after installing what is missing.
// Plain JavaScript, since the machine's own Node.js starts it.
import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

process.chdir(fileURLToPath(new URL('..', import.meta.url)))

/** npm notes in node_modules what it installed last. */
function isInstalled() {
  const installed = 'node_modules/.package-lock.json'
  if (!existsSync(installed) || !existsSync('node_modules/node/bin/node')) return false
  const wanted = JSON.parse(readFileSync('package-lock.json', 'utf8')).packages
  const present = JSON.parse(readFileSync(installed, 'utf8')).packages
  return Object.entries(wanted).every(([path, { version, optional }]) => !path || optional || present[path]?.version === version)
}

function run(command, args) {
  const { status, error } = spawnSync(command, args, { stdio: 'inherit', shell: process.platform === 'win32' })
  if (error) throw error
  if (status) process.exit(status)
}

if (!isInstalled()) run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel', 'error'])
run('node_modules/.bin/node', process.argv.slice(2))
