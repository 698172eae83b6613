// Builds the app and starts the local server, which serves it too.
import { build } from 'vite'
import { holdPort } from '../server/environment.ts'

const freePort = await holdPort()
await build({ logLevel: 'warn' })
await freePort()
await import('../server/main.ts')
