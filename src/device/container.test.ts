/*
 * Runs containerDevice against hand-made plug-ins that answer through callbacks at once. The
 * scanner tests check which scanner is chosen and what becomes of a scan that fails. The printer
 * tests share a fake that collects lines as a real content object would, so that they can compare
 * the exact text handed to print.
 */
import { describe, expect, test, vi } from 'vitest'
import { containerDevice, type Plugins } from './container.ts'
import { scanCode } from './device.ts'

vi.mock('quasar')

/**
 * The camera answers 'camera' only when it is given the very scanCode object, so the tests also
 * cover the options passed on.
 */
const scanners = (manufacturer: string): Plugins => ({
  manufacturer,
  builtInScanner: { scan: async () => 'built-in' },
  cameraScanner: { scan: (success, _failure, options) => success(options === scanCode ? 'camera' : 'other options') },
})

// The maker is compared exactly: 'Sunmi' differs from 'SUNMI' in case alone and gets the camera.
test.each([
  ['SUNMI', 'built-in'],
  ['Sunmi', 'camera'],
  ['', 'camera'],
])('the maker "%s" scans with the %s scanner', async (manufacturer, scanner) => {
  expect(await containerDevice(scanners(manufacturer)).scan()).toBe(scanner)
  // Without the built-in plug-in even 'SUNMI' falls back to the camera.
  expect(await containerDevice({ ...scanners(manufacturer), builtInScanner: undefined }).scan()).toBe('camera')
})

test('a scan that was given up gives no code and no error', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const device = containerDevice({ cameraScanner: { scan: (_success, failure) => failure('cancelled') } })
  expect(await device.scan()).toBeUndefined()
})

function printer() {
  let collected: unknown[] = []
  const append = (name: string) => (content: unknown) => {
    // Throws before the push, so lines collected earlier are still there for take to clear.
    if (content === 'fault') throw new Error('bad line')
    collected.push([name, content])
  }
  const prints: string[] = []
  const plugins = {
    receiptPrinter: {
      content: {
        appendText: append('text'), appendTextList: append('list'), appendEmptyLine: append('empty'), appendFooter: append('footer'), appendCut: append('cut'),
        // splice(0) returns all lines and empties the array in one step.
        take: () => JSON.stringify(collected.splice(0)),
      },
      print: (success: (answer: unknown) => void, _failure: unknown, content: string) => success(prints.push(content)),
    },
  } as unknown as Plugins
  return { device: containerDevice(plugins), prints }
}

describe('receipt printer', () => {
  test('lines reach only the operations that print', async () => {
    const { device, prints } = printer()
    // The fake has a take, and every object inherits a constructor, so only the check of the name
    // keeps these two from being called. appendBarCode passes that check but is absent here, and
    // is skipped.
    await device.receiptPrinter.print([{ f: 'appendText', c: 'a' }, { f: 'take', c: '' }, { f: 'constructor', c: '' }, { f: 'appendBarCode', c: 'one that it lacks' }, { f: 'appendCut', c: '' }])
    expect(prints).toEqual(['[["text","a"],["cut",""]]'])
  })

  test('a receipt that failed leaves nothing on the next one', async () => {
    const { device, prints } = printer()
    await expect(device.receiptPrinter.print([{ f: 'appendText', c: 'first customer' }, { f: 'appendText', c: 'fault' }])).rejects.toThrow('bad line')
    await device.receiptPrinter.print([{ f: 'appendText', c: 'second customer' }])
    expect(prints).toEqual(['[["text","second customer"]]'])
  })

  test('a missing plug-in and a refusal are told in words', async () => {
    await expect(containerDevice({}).receiptPrinter.connect('00:11')).rejects.toThrow('这台设备没有蓝牙小票打印功能')
    // The reason is an object, not an Error, so its message must be carried over into the one that
    // rejects.
    const refusing = containerDevice({ updater: { check: (_success, failure) => failure({ message: '没有网络' }) } })
    await expect(refusing.update('')).rejects.toThrow('没有网络')
  })
})
