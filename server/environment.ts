// How the server is started. An empty setting counts as unset.
import { createServer } from 'node:net'

const setting = (name: string, standard: string) => process.env[name] || standard

export const [port, host] = [setting('PORT', '8080'), setting('HOST', '127.0.0.1')]
export const database = setting('DATABASE', 'data/shop.sqlite')
/** The demo account's, where one was chosen. */
export const password = process.env.DEMO_PASSWORD?.trim()
export const members = setting('MEMBERS', '400')

if (!/^\d+$/.test(members)) stop(`MEMBERS=${members} is no number.`)

const zone = process.env.TZ
if (!zone) delete process.env.TZ
else if (!isZone(zone)) stop(`TZ=${zone} is no time zone; choose one such as Asia/Shanghai.`)

/** A name that the clock doesn't know counts as UTC. */
function isZone(name: string) {
  const now = new Date()
  if (now.getTimezoneOffset() || /^:?\//.test(name)) return true
  try {
    return now.toLocaleString('en', { timeZone: name }) === now.toLocaleString('en')
  } catch {
    return false
  }
}

/** Keeps the port until the server takes it, so that nobody else starts meanwhile. Gives what sets it free; without the port the start ends. */
export async function holdPort() {
  const holder = createServer((socket) => socket.destroy())
  await new Promise<void>((resolve, reject) => holder.once('error', reject).listen(Number(port), host, resolve)).catch(giveUp)
  return () => new Promise((resolve) => holder.close(resolve))
}

/** What another setting mends. */
const reasons: Record<string, string> = {
  EADDRINUSE: `Port ${port} is taken; choose another one with PORT=8081.`,
  EACCES: `Port ${port} needs an administrator; choose another one with PORT=8081.`,
  ERR_SOCKET_BAD_PORT: `PORT=${port} is no port; choose a number such as 8081.`,
  EADDRNOTAVAIL: `HOST=${host} is no address of this machine.`,
  ENOTFOUND: `HOST=${host} is no address of this machine.`,
}

export function giveUp(error: NodeJS.ErrnoException): never {
  if (error.code! in reasons) stop(reasons[error.code!]!)
  throw error
}

export function stop(reason: string): never {
  console.error(reason)
  process.exit(1)
}
