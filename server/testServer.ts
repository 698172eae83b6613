import { ServerResponse, type IncomingMessage } from 'node:http'
import type { Operation } from '#store/operation.ts'
import type { Database } from './kit/database.ts'
import { checkLedger } from './ledger/audit.ts'
import { addressesOf, addressOf, startServer } from './server.ts'

/** What happens to the next request for an operation. */
export type Fault =
  | 'refuse'
  /** The change is made, but its answer never arrives. */
  | 'drop'
  /** The connection breaks before anything is done. */
  | 'lose'
  | { delay: number }
  /** Nothing is done before that. */
  | { after: Promise<unknown> }
  /** An envelope with this code; nothing is done. */
  | { code: number; message?: string }
  /** An HTTP error; nothing is done. */
  | { status: number }

export type Server = Awaited<ReturnType<typeof startTestServer>>

/** A server on whose way things can go wrong. */
export async function startTestServer(open: () => Database) {
  const { http, close, ...server } = await startServer({ open })
  const faults: { addresses: string[]; fault: Fault }[] = []
  const waiting = new Set<Promise<unknown>>()
  const [answer] = http.listeners('request') as [(request: IncomingMessage, response: ServerResponse) => void]

  http.removeAllListeners('request').on('request', async (request, response) => {
    // Journeys put the browser's clock forward.
    response.sendDate = false
    const address = addressOf(request.method!, request.url!.split('?')[0]!.replace(/^\/+api\//, ''))
    const index = faults.findIndex(({ addresses }) => addresses.includes(address))
    const fault = index < 0 ? undefined : faults.splice(index, 1)[0]!.fault
    if (fault === undefined) return answer(request, response)
    if (fault === 'lose') return breakOff(response)
    if (fault === 'drop') return answer(request, Object.assign(new ServerResponse(request), { end: () => breakOff(response) }))
    if (fault === 'refuse') return reply(response, 400, '操作失败，请稍后再试')
    if ('code' in fault) return reply(response, fault.code, fault.message ?? '操作失败')
    if ('status' in fault) return response.writeHead(fault.status).end()
    const ready = 'after' in fault ? fault.after : new Promise((resolve) => setTimeout(resolve, fault.delay))
    waiting.add(ready)
    await ready
    answer(request, response)
  })

  return {
    ...server,
    /** What does not add up in the books: nothing. */
    check: () => checkLedger(server.db),
    /** Queues what happens to the next request for an operation. */
    next(operation: Operation<any, any>, fault: Fault) {
      faults.push({ addresses: addressesOf(operation), fault })
    },
    async close() {
      await Promise.all(waiting)
      await close()
    },
  }
}

function reply(response: ServerResponse, code: number, message: string) {
  response.writeHead(200, { 'Content-Type': 'application/json; charset=utf-8' }).end(JSON.stringify({ code, message, data: null }))
}

/** The headers have left, so that no browser takes the broken connection for one that was closed anyway and tries again. */
function breakOff(response: ServerResponse) {
  response.writeHead(200, { 'Content-Length': 100 })
  response.write(' ', () => response.destroy())
}
