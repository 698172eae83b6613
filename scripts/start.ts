// Builds the app and starts the local server, which serves it too.
import { build } from 'vite'

await build({ logLevel: 'warn' })
await import('../server/main.ts')
