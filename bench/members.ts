// How long the lists of members take with 50,000 members, against 500: medians of many rounds, from request to answer.
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { getListData, type MemberFilter } from '#store/memberList.ts'
import { openDatabase } from '../server/kit/database.ts'
import { startServer } from '../server/server.ts'
import { signIn, startShop } from '../server/testing.ts'

const many = Number(process.env.MEMBERS ?? 50_000)
const few = 500
const ROUNDS = 101

const requests: Record<string, Partial<MemberFilter>> = {
  'first page': {},
  'page in the middle': { page: 0 },
  'of a level': { levelId: 1 },
  'with a tag': { selectMemberTagData: 5 },
  'expired': { overtime: 2 },
  'recycle bin': { state: 2 },
  'one character of a name': { text: '雨' },
  'two characters': { text: '思琪' },
  'a whole name': { text: '王雨欣' },
  'end of a phone number': { text: '0123' },
  'a whole phone number': { text: '19900000123' },
  'what every phone number has': { text: '199' },
}

const folder = mkdtempSync(join(tmpdir(), 'members-'))
const shops = [await openShop(few), await openShop(many)]
try {
  const times = new Map(Object.keys(requests).map((name) => [name, shops.map((): number[] => [])]))
  // All in turns, so that whatever else the machine does slows all alike; the first rounds are slow anyway.
  for (let round = -20; round < ROUNDS; round++) {
    for (const [name, filter] of Object.entries(requests)) {
      for (const [index, { members, call }] of shops.entries()) {
        const page = filter.page === 0 ? Math.ceil(members / 40) : 1
        const sent = performance.now()
        const { code, message } = await call(getListData, { state: 1, ...filter, page, pSize: 20 })
        if (round >= 0) times.get(name)![index]!.push(performance.now() - sent)
        if (code !== 200) throw new Error(`${name}: ${message}`)
      }
    }
  }
  const table = Object.fromEntries(Array.from(times, ([name, each]) => {
    const [short, long] = each.map((list) => list.toSorted((a, b) => a - b)[ROUNDS >> 1]!) as [number, number]
    return [name, { [`ms with ${few}`]: round(short), [`with ${many}`]: round(long), ratio: round(long / short), 'at most': 2 }]
  }))
  console.table(table)
  console.log(`With ${many} members, the first page is there ${Math.round(shops[1]!.start)} ms after the start of the server.`)
} finally {
  for (const { server } of shops) await server.close()
  rmSync(folder, { recursive: true })
}

async function openShop(members: number) {
  const database = join(folder, `${members}.sqlite`)
  await (await startShop({ members, database })).close()
  const began = performance.now()
  const server = await startServer({ database: openDatabase(database) })
  const call = await signIn(server)
  await call(getListData, { page: 1, pSize: 20, state: 1 })
  return { members, server, call, start: performance.now() - began }
}

function round(value: number) {
  return Math.round(value * 100) / 100
}
