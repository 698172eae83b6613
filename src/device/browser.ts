/*
 * Answers the device calls with what a page can do by itself: a camera view, and printing at the
 * page width that setPageWidth last left in the shared paper object. Features built with missing
 * reject with a message that names them.
 */
import { notify } from '#base/notify.ts'
import { scanCode, type Device } from './device.ts'

const paper = { millimetres: 58, charactersPerLine: 29 }

// The camera's view and the printing are fetched when they are first used.
export const browser: Device = {
  native: false,
  maker: '',
  ready: async () => {},
  hideSplash() {},

  async scan() {
    try {
      // The await keeps a rejection inside this try; returned bare, the promise would carry it
      // past the catch to the caller.
      return await browser.cameraScanner.scan(scanCode)
    } catch {
      notify.fail('扫码失败', '扫码界面没有加载成功，请检查网络后重试')
    }
  },
  cameraScanner: { scan: async (options) => (await import('./scanner.ts')).openScanner(options) },
  builtInScanner: { scan: missing('内置扫码器') },

  builtInPrinter: { printOriginalText: missing('内置打印机'), printString: missing('内置打印机') },
  receiptPrinter: {
    find: missing('蓝牙打印机'),
    connect: missing('蓝牙打印机'),
    async setPageWidth(millimetres, charactersPerLine) {
      Object.assign(paper, { millimetres, charactersPerLine })
    },
    print: async (lines) => (await import('./paper.ts')).printOnPaper(lines, paper),
  },

  update: missing('应用更新功能'),
  sim: { hasReadPermission: missing('SIM卡信息'), requestReadPermission: missing('SIM卡信息') },
}

function missing(what: string) {
  return async (): Promise<never> => {
    throw new Error(`浏览器里不能使用${what}，请在手机或终端的应用里使用`)
  }
}
