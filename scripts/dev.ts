// The app with reload on save, against the local server.
import { createServer } from 'vite'

await import('../server/main.ts')
const app = await createServer()
await app.listen()
app.printUrls()
