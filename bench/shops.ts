// How long the server takes in a large shop, against a small one: medians of many rounds, from request to answer.
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Reply } from '#store/operation.ts'
import { openDatabase } from '../server/kit/database.ts'
import { startServer } from '../server/server.ts'
import { signIn } from '../server/testing.ts'
import type { Server } from '../server/testServer.ts'

export type Till = Awaited<ReturnType<typeof signIn>>
export interface Measured {
  request: (till: Till, size: number) => Promise<Reply>
  /** What isn't counted: puts things back for the next round. */
  after?: (till: Till) => Promise<unknown>
}

const ROUNDS = 101

export async function compareShops(
  [few, many]: [few: number, many: number], open: (size: number, database: string) => Promise<Server>, measured: Record<string, Measured>,
  ready?: (till: Till) => Promise<void>,
) {
  const folder = mkdtempSync(join(tmpdir(), 'shops-'))
  const shops = [await openShop(few), await openShop(many)]
  try {
    const times = new Map(Object.keys(measured).map((name) => [name, shops.map((): number[] => [])]))
    // All in turns, so that whatever else the machine does slows all alike; the first rounds are slow anyway.
    for (let round = -20; round < ROUNDS; round++) {
      for (const [name, { request, after }] of Object.entries(measured)) {
        for (const [index, { till, size }] of shops.entries()) {
          const sent = performance.now()
          const { code, message } = await request(till, size)
          if (round >= 0) times.get(name)![index]!.push(performance.now() - sent)
          if (code !== 200) throw new Error(`${name}: ${message}`)
          await after?.(till)
        }
      }
    }
    console.table(Object.fromEntries(Array.from(times, ([name, each]) => {
      const [short, long] = each.map((list) => list.toSorted((a, b) => a - b)[ROUNDS >> 1]!) as [number, number]
      return [name, { [`ms with ${few}`]: round(short), [`with ${many}`]: round(long), ratio: round(long / short) }]
    })))
  } finally {
    for (const { server } of shops) await server.close()
    rmSync(folder, { recursive: true })
  }

  async function openShop(size: number) {
    const database = join(folder, `${size}.sqlite`)
    await (await open(size, database)).close()
    const server = await startServer({ open: () => openDatabase(database) })
    const till = await signIn(server)
    await ready?.(till)
    return { size, server, till }
  }
}

const round = (value: number) => Math.round(value * 100) / 100
