/*
 * Runs checkForUpdate against a faked server reply, with Notify and the device mocked so that
 * nothing is shown or installed. The table covers silent checks, where no notice may appear; the
 * last test asks for the check and expects the server's own message.
 */
import { Notify } from 'quasar'
import { expect, test, vi } from 'vitest'
import { device } from '#device/index.ts'
import { useTransport } from '#store/operation.ts'
import { checkForUpdate } from './update.ts'

vi.mock('quasar', () => ({ Notify: { create: vi.fn<() => void>() } }))
vi.mock('#device/index.ts', () => ({ device: { native: true, update: vi.fn<() => Promise<void>>(async () => {}) } }))

vi.spyOn(console, 'info').mockReturnValue()

const data = { xml_url: 'https://update.test/app.xml' }

test.each([
  ['a newer build is handed to the device', { message: 'OK', data }, [[data.xml_url]]],
  ['only "OK" says that there is one', { message: 'ok', data }, []],
  ['a reply without an address starts nothing', { message: 'OK', data: null }, []],
])('%s', async (_, reply, updates) => {
  // The rows share one device mock: uncleared, the call from the first row would still count in
  // the second, which expects none.
  vi.clearAllMocks()
  useTransport(async () => ({ code: 200, ...reply }))
  await checkForUpdate()
  expect(vi.mocked(device.update).mock.calls).toEqual(updates)
  expect(Notify.create).not.toHaveBeenCalled()
})

test('whoever asked for the check is told that it failed', async () => {
  useTransport(async () => ({ code: 400, message: '更新服务维护中', data: null }))
  await checkForUpdate({ asked: true })
  expect(Notify.create).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ type: 'negative', message: '更新服务维护中' }))
})
