// The app with reload on save. The local server behind it starts anew when something of it is changed.
import { spawn } from 'node:child_process'
import { connect, createServer as createSocket, type AddressInfo } from 'node:net'
import { setTimeout } from 'node:timers/promises'
import { createServer } from 'vite'
import { host, port } from '../server/environment.ts'

const behind = await freePort()
const app = await createServer({
  server: {
    port: Number(port), strictPort: true, host,
    // Nobody in the network reads the shop's file, wherever it lies.
    fs: { allow: ['index.html', 'src', 'node_modules'] },
    proxy: { '/api': { target: `http://127.0.0.1:${behind}`, bypass: serverIsUp } },
  },
})
await app.listen().catch(({ message }) => {
  console.error(message)
  process.exit(1)
})

const { local, network } = app.resolvedUrls!
const watched = ['server', 'src/store', 'src/shared'].map((folder) => `--watch-path=${folder}`)
const server = spawn(process.execPath, [...watched, '--watch-preserve-output', 'server/main.ts'], {
  stdio: 'inherit', env: { ...process.env, PORT: String(behind), HOST: '127.0.0.1', APP_ADDRESS: [...local, ...network].join('\n') },
})
process.on('exit', () => server.kill())

function freePort() {
  return new Promise<number>((resolve) => {
    const socket = createSocket().listen(0, '127.0.0.1', () => {
      const { port } = socket.address() as AddressInfo
      socket.close(() => resolve(port))
    })
  })
}

/** Whoever loads the page right after a change waits for the new server. */
async function serverIsUp() {
  const answers = () => new Promise<boolean>((resolve) => {
    const socket = connect(behind, '127.0.0.1', () => resolve(Boolean(socket.end()))).on('error', () => resolve(false))
  })
  while (!await answers()) await setTimeout(100)
}
