/*
 * Turns plug-ins that answer by callbacks into the promises of Device. Each call looks its plug-in
 * up when it is made, passes through answer, and rejects with readable text when the plug-in is
 * absent or reports a failure. Scanning is the exception: it falls back from the built-in scanner
 * to the camera plug-in and then to the browser's camera view, and gives undefined on failure.
 * Receipt lines are first collected in the plug-in's own content object, which prints share, and
 * then printed as one text.
 */
import { browser } from './browser.ts'
import { isLineOperation, scanCode, type CameraOptions, type Device, type FoundPrinter, type LineOperation } from './device.ts'

/**
 * The two callbacks come first and the call's own arguments after them, which is the order every
 * wrapper below must keep.
 */
type Call<Answer = unknown, Arguments extends unknown[] = []> =
  (success: (answer: Answer) => void, failure: (reason: unknown) => void, ...rest: Arguments) => void

/** What the container puts into window.devicePlugins. A device may lack any of them. */
export interface Plugins {
  manufacturer?: string
  splashScreen?: { hide(): void }
  cameraScanner?: { scan: Call<string, [CameraOptions]> }
  builtInScanner?: { scan(): Promise<string> }
  builtInPrinter?: { printOriginalText: Call<unknown, [string]>; printString: Call<unknown, [string]> }
  receiptPrinter?: {
    scan: Call<FoundPrinter[], ['1']>
    connect: Call<unknown, [uuid: string]>
    setPageWidth: Call<unknown, [millimetres: number, charactersPerLine: number]>
    /** Collects the lines of one receipt; take gives them as JSON text and starts afresh. Older containers lack some operations. */
    content: Partial<Record<LineOperation, (content?: unknown, alignment?: unknown, font?: unknown) => void>> & { take(): string }
    print: Call<unknown, [content: string]>
  }
  updater?: { check: Call<unknown, [description: string]> }
  simInformation?: { hasReadPermission: Call; requestReadPermission: Call }
}

const names = {
  builtInScanner: '内置扫码器',
  builtInPrinter: '内置打印机',
  receiptPrinter: '蓝牙小票打印功能',
  updater: '应用更新功能',
  simInformation: 'SIM卡信息',
}

// A printer that is switched off may never answer.
const PRINTER_TIMEOUT = 30_000

export function containerDevice(plugins: Plugins): Device {
  // Throws at once when the plug-in is absent. Call it inside an answer callback or an async
  // function, where the throw becomes a rejection.
  function plugin<Name extends keyof typeof names>(name: Name) {
    const found = plugins[name]
    if (!found) throw new Error(`这台设备没有${names[name]}`)
    return found as NonNullable<Plugins[Name]>
  }

  const device: Device = {
    native: true,
    // Read anew on each access, so a manufacturer that is filled in later is seen.
    get maker() {
      return plugins.manufacturer ?? ''
    },
    ready: () => new Promise((resolve) => document.addEventListener('deviceready', () => resolve(), { once: true })),
    hideSplash: () => plugins.splashScreen?.hide(),

    async scan() {
      try {
        const code = await (device.maker === 'SUNMI' && plugins.builtInScanner ? device.builtInScanner.scan() : device.cameraScanner.scan(scanCode))
        // An empty string counts as no code.
        return code || undefined
      } catch (error) {
        // The scanners report a scan that the user gave up like one that failed.
        console.warn('no code was scanned:', error)
      }
    },
    cameraScanner: {
      scan: (options) => {
        const { cameraScanner } = plugins
        return cameraScanner ? answer((success, failure) => cameraScanner.scan(success, failure, options)) : browser.cameraScanner.scan(options)
      },
    },
    builtInScanner: { scan: async () => plugin('builtInScanner').scan() },

    builtInPrinter: {
      printOriginalText: (text) => answer((success, failure) => plugin('builtInPrinter').printOriginalText(success, failure, text)),
      printString: (text) => answer((success, failure) => plugin('builtInPrinter').printString(success, failure, text)),
    },
    receiptPrinter: {
      // The first list settles the promise. A later one calls found again, even after the time
      // limit has rejected, while its success() no longer has any effect.
      find: (found) => answer((success, failure) => {
        const show = (printers: FoundPrinter[]) => {
          found(printers)
          success()
        }
        plugin('receiptPrinter').scan(show, failure, '1')
      }, PRINTER_TIMEOUT),
      connect: (uuid) => answer((success, failure) => plugin('receiptPrinter').connect(success, failure, uuid), PRINTER_TIMEOUT),
      setPageWidth: (millimetres, characters) =>
        answer((success, failure) => plugin('receiptPrinter').setPageWidth(success, failure, millimetres, characters), PRINTER_TIMEOUT),
      print: (lines) => answer((success, failure) => {
        const printer = plugin('receiptPrinter')
        let content = ''
        try {
          // The name comes with the line, so it is checked before it is used as a key: 'take'
          // would empty the receipt halfway. An operation that this container lacks is skipped,
          // and the rest still prints.
          for (const { f, c, Alignment, BTPFont } of lines) if (isLineOperation(f)) printer.content[f]?.(c, Alignment, BTPFont)
        } finally {
          // Also after a fault: nothing of this receipt may stand on the next customer's.
          content = printer.content.take()
        }
        // Not reached after a fault: the error goes on once the finally block has emptied the
        // content, so no partial receipt is printed.
        printer.print(success, failure, content)
      }, PRINTER_TIMEOUT),
    },

    update: (description) => answer((success, failure) => plugin('updater').check(success, failure, description)),
    sim: {
      hasReadPermission: () => answer((success, failure) => plugin('simInformation').hasReadPermission(success, failure)),
      requestReadPermission: () => answer((success, failure) => plugin('simInformation').requestReadPermission(success, failure)),
    },
  }
  return device
}

/** Makes a promise of a call that answers by callbacks. */
function answer<Answer = void>(call: Call<Answer>, timeout = 0) {
  // A throw inside this callback, such as from plugin, rejects the promise. With a timeout of 0 it
  // waits without limit. The timer is not cleared, since a promise settles only once and a late
  // reject changes nothing.
  return new Promise<Answer>((resolve, reject) => {
    if (timeout) setTimeout(() => reject(new Error('打印机没有响应，请检查是否已开机')), timeout)
    call(resolve, (reason) => reject(reason instanceof Error ? reason : new Error(textOf(reason))))
  })
}

/**
 * Tries the text itself, then its message, then JSON: { code: 5 } gives '{"code":5}'.
 * JSON.stringify(undefined) is undefined, so a failure without a reason gets the fixed sentence.
 */
function textOf(reason: unknown) {
  if (typeof reason === 'string') return reason
  return (reason as { message?: string } | undefined)?.message ?? JSON.stringify(reason) ?? '设备没有说明原因'
}
