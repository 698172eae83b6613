import { notify } from '#base/notify.ts'
import { readRecord } from '#base/storage.ts'
import { confirm } from '#blocks/confirm.ts'
import { holdKeys } from '#blocks/keys.ts'
import { UNSEEN } from '#blocks/taps.ts'
import { showMoney } from '#blocks/units.ts'
import { device } from '#device/index.ts'
import { ending, paperOf, plain } from '#shared/receipt.ts'
import type { Receipt } from '#store/invoice.ts'

let printed = Promise.resolve()

/**
 * Offers to print the receipts that came with a bill, and ends when the cashier has answered. It never rejects: what a
 * printer does changes nothing about the bill. An earlier customer is named.
 */
export async function printReceipts(printTemplateData: unknown, change = 0, customer = ''): Promise<void> {
  const receipts = receiptsIn(printTemplateData).filter(hasPrinter)
  // A browser has one print dialog, however many printers the store has.
  if (receipts.length && await wantsReceipt(change, customer)) printInTurn(device.native ? receipts : receipts.slice(0, 1))
}

/** Prints the receipts of an earlier bill. Who asks for them wants to know why nothing comes. */
export async function printAgain(printTemplateData: unknown) {
  const receipts = receiptsIn(printTemplateData)
  if (receipts.length && !receipts.some(hasPrinter)) notify.fail('没有打印', '请先在蓝牙打印机设置中选择打印机')
  else await printReceipts(printTemplateData)
}

/** Goes the way of the receipts. */
export const printTest = (cp_bluetooth_uuid: string) =>
  printInTurn([{ brand: 'smblue', print_params: { cp_bluetooth_uuid }, templet_content: [plain('蓝牙打印机连接成功')] }])

/** There is one printer plug-in: the next customer's receipt waits for this one. */
function printInTurn(receipts: Receipt[]) {
  const before = printed
  printed = (async () => {
    await before
    for (const receipt of receipts) await print(receipt)
  })()
  return printed
}

/** Ends when everything asked for so far is printed. */
export const allPrinted = () => printed

/** The server prints on its cloud printers itself. */
function receiptsIn(data: unknown) {
  return [data].flat().filter((entry): entry is Receipt => {
    const receipt = entry as Receipt | null | undefined
    return receipt?.brand === 'smblue' && Array.isArray(receipt.templet_content) && receipt.templet_content.length > 0
  })
}

const hasPrinter = (receipt: Receipt) => Boolean(device.native ? addressOf(receipt) : receipt.print_params)

/** A printer without an address is the one that was chosen on this device. */
const addressOf = ({ print_params }: Receipt) => print_params && (print_params.cp_bluetooth_uuid || readRecord('BluetoothPrinter')?.uuid)

/** Asked while the cashier counts out the change. A second Enter after 结账 is no answer. */
function wantsReceipt(change: number, customer: string) {
  holdKeys(new Promise((resolve) => setTimeout(resolve, UNSEEN, 'next')))
  return confirm({ title: '是否打印小票?', message: customer, figure: change ? `找零 ${showMoney(change)}` : '', ok: '是', cancel: '否', harmless: true, passesCodes: true, outlastsPage: Boolean(customer) })
}

async function print(receipt: Receipt) {
  const { pageWidth, templet_content } = receipt
  const { receiptPrinter, native } = device
  try {
    if (native) await receiptPrinter.connect(addressOf(receipt) || '')
    const { millimetres, charactersPerLine } = paperOf(pageWidth)
    await receiptPrinter.setPageWidth(millimetres, charactersPerLine)
    await receiptPrinter.print([...templet_content!, ...ending])
    // A browser's print dialog doesn't tell whether anything was printed.
    if (native) notify.ok('成功', '打印成功')
  } catch (error) {
    notify.fail('失败', error instanceof Error ? error.message : String(error))
  }
}
