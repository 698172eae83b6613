/*
 * Runs the printing functions against a fake printer that writes each connect, width and print
 * call into `steps`, with the question and the notices faked too. A test starts printing, waits
 * for allPrinted and compares what was recorded. The steps, the mocks and the device are shared,
 * so they are put back before each test.
 */
import { Notify } from 'quasar'
import { beforeEach, expect, test, vi } from 'vitest'
import { confirm } from '#blocks/confirm.ts'
import { device } from '#device/index.ts'
import { allPrinted, printAgain, printReceipts } from './printing.ts'

vi.mock('#blocks/keys.ts', () => ({ holdKeys() {} }))
vi.mock('quasar', () => ({ Notify: { create: vi.fn<() => void>() } }))
vi.mock('#blocks/confirm.ts', () => ({ confirm: vi.fn<() => void>() }))

const steps: string[] = []

// Each step takes a moment, so that steps which don't wait for each other would mix.
async function step(text: string) {
  // Recorded before the wait and the error, so a connection that fails still appears in `steps`.
  steps.push(text)
  await new Promise((resolve) => setTimeout(resolve, 2))
  if (text.includes('off')) throw new Error('打印机没有响应')
}

// vi.mock is hoisted above the imports. The factory may still name `step`, because `steps` is
// touched only when a printer method is called later.
vi.mock('#device/index.ts', () => {
  const receiptPrinter = {
    connect: (uuid: string) => step(`connect ${uuid}`),
    setPageWidth: (width: number, characters: number) => step(`width ${width} ${characters}`),
    // Text shows its content, other commands just their name, which keeps the expected lines
    // short.
    print: (lines: { f: string; c: unknown }[]) => step(`print ${lines.map(({ f, c }) => (f === 'appendText' ? c : f)).join(' ')}`),
  }
  return { device: { native: true, receiptPrinter } }
})

const receipt = (uuid: string, text: string, pageWidth?: string) =>
  ({ brand: 'smblue', pageWidth, print_params: { cp_bluetooth_uuid: uuid }, templet_content: [{ f: 'appendText', c: text }] })
/**
 * What follows a receipt's own content on paper: four text lists and the cut.
 */
const end = 'appendTextList appendTextList appendTextList appendTextList appendCut'

const answerQuestion = (yes: boolean) => vi.mocked(confirm).mockResolvedValue(yes)

// Clearing the mocks forgets their calls; the answer "yes" and the native device are set anew
// because some tests change them.
beforeEach(() => {
  steps.length = 0
  vi.clearAllMocks()
  Object.assign(device, { native: true })
  answerQuestion(true)
})

// The second call starts while the first is still printing, so without a common queue the steps
// would mix. The widths show that 80mm gives 80 and 36, while 76mm and no width both give 58 and
// 29.
test('receipts are printed one after another, also those of the next bill', async () => {
  await Promise.all([
    printReceipts([receipt('1', 'first', '80mm'), receipt('2', 'second', '76mm')]),
    printReceipts([receipt('1', 'next bill')]),
  ])
  await allPrinted()
  expect(steps).toEqual([
    'connect 1', 'width 80 36', `print first ${end}`,
    'connect 2', 'width 58 29', `print second ${end}`,
    'connect 1', 'width 58 29', `print next bill ${end}`,
  ])
})

// The failed connection skips width and print for that receipt only, and its error message becomes
// the caption of the notice.
test('a printer that is off is reported and the next one still prints', async () => {
  await printReceipts([receipt('off', 'first'), receipt('2', 'second')])
  await allPrinted()
  expect(steps).toEqual(['connect off', 'connect 2', 'width 58 29', `print second ${end}`])
  expect(vi.mocked(Notify.create).mock.calls.map(([notice]) => (notice as { caption: string }).caption)).toEqual(['打印机没有响应', '打印成功'])
})

test('nothing is printed after "no"', async () => {
  answerQuestion(false)
  await printReceipts([receipt('1', 'first')])
  await allPrinted()
  expect(steps).toEqual([])
})

test.each([
  ['nothing', undefined],
  ['something else', 'text'],
  ['a broken entry', [null]],
  ['a cloud printer', [{ ...receipt('1', 'a'), brand: 'yilianyun' }]],
  ['an empty receipt', [{ ...receipt('1', 'a'), templet_content: [] }]],
  ['no address', [{ ...receipt('1', 'a'), print_params: {} }]],
])('%s raises no question', async (_, data) => {
  await printReceipts(data)
  expect(confirm).not.toHaveBeenCalled()
})

// The empty address is filled with 7 from the device's storage; the second receipt keeps its own.
test('a receipt without an address goes to the printer that was chosen on the device', async () => {
  vi.stubGlobal('localStorage', { getItem: () => '{"name":"前台","uuid":"7"}' })
  await printReceipts([receipt('', 'first'), receipt('2', 'second')])
  await allPrinted()
  vi.unstubAllGlobals()
  expect(steps.filter((text) => text.startsWith('connect'))).toEqual(['connect 7', 'connect 2'])
})

test('who prints a receipt again is told to choose a printer first', async () => {
  await printAgain([receipt('', 'first')])
  expect(vi.mocked(Notify.create).mock.calls).toMatchObject([[{ caption: '请先在蓝牙打印机设置中选择打印机' }]])
})

// Two receipts give one print, with the content of the first, and no notice follows.
test('a browser needs no address and no connection, and prints once for all printers', async () => {
  Object.assign(device, { native: false })
  await printReceipts([{ ...receipt('', 'first'), print_params: {} }, receipt('2', 'second')])
  await allPrinted()
  expect(steps).toEqual(['width 58 29', `print first ${end}`])
  expect(Notify.create).not.toHaveBeenCalled()
})
