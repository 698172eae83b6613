import { existsSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

// The app and its server agree on these settings of the build.
for (const name of ['../../.env.local', '../../.env']) {
  const file = fileURLToPath(new URL(name, import.meta.url))
  if (existsSync(file)) process.loadEnvFile(file)
}

/** Known to the app: part of the sign-in signature. */
export const appId = process.env.VITE_APP_ID ?? ''

/** Where the app fetches the map service's program. */
export const mapScript = process.env.VITE_MAP_SCRIPT ?? ''

/** One database is one merchant. Requests name it by the edition of the platform that it uses and by its own number. */
export const merchant = { apply_id: process.env.VITE_CHAIN_STORE_EDITIONS?.split(',')[0] || 'local', lib_id: 1 }

/** Where the platform's customers sign up and shop. Links and codes lead there; the local server has no such site. */
export const mobileSite = 'https://mobile.example.com'
