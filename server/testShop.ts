import { afterAll, afterEach, expect, vi } from 'vitest'
import type { Printable } from '#store/invoice.ts'
import type { Reply } from '#store/operation.ts'
import { signIn, startShop } from './testing.ts'

/** A shop with a till for the tests of a file. After each of them the books add up. */
export async function openTestShop(options?: Parameters<typeof startShop>[0]) {
  const server = await startShop(options)
  afterEach(() => {
    vi.useRealTimers()
    expect(server.check()).toEqual([])
  })
  afterAll(() => server.close())
  return { server, call: await signIn(server) }
}

/** The lines of the receipt that came with a bill. */
export function receiptOf({ data }: Reply<{ printTemplateData?: unknown }>) {
  const { printTemplateData } = data as Printable
  return printTemplateData![0]!.templet_content!.map(({ c }) => [c].flat().join(' '))
}
