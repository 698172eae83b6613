// Builds the app and starts the local server, which serves it too.
import { build } from 'vite'
import { holdPort } from '../server/environment.ts'
import { openShopFile } from '../server/shopFile.ts'

const freePort = await holdPort()
// Where another version still sells, its tills keep their app, too.
openShopFile().close()
await build({ logLevel: 'warn' })
await freePort()
await import('../server/main.ts')
