import type { ReceiptLine } from '#store/invoice.ts'

/**
 * What the app may ask of the phone, the terminal or the browser that it runs on.
 * A call that can't be answered rejects with a reason that the user can read.
 */
export interface Device {
  /** Whether the app runs in a container with plug-ins; false in a browser. */
  readonly native: boolean
  /** Empty until the device is ready, and in a browser. */
  readonly maker: string
  ready(): Promise<void>
  hideSplash(): void
  /** Reads one code with the scanner that suits the device. Never rejects; undefined when no code was read. */
  scan(): Promise<string | undefined>
  readonly cameraScanner: { scan(options: CameraOptions): Promise<string | undefined> }
  readonly builtInScanner: { scan(): Promise<string | undefined> }
  readonly builtInPrinter: {
    printOriginalText(text: string): Promise<unknown>
    printString(text: string): Promise<unknown>
  }
  readonly receiptPrinter: ReceiptPrinter
  /** Installs the build that the update description at this address names, if it is newer. */
  update(description: string): Promise<unknown>
  readonly sim: {
    hasReadPermission(): Promise<unknown>
    requestReadPermission(): Promise<unknown>
  }
}

/** A Bluetooth printer when the app is native, else the browser's print dialog, which needs no connection. */
export interface ReceiptPrinter {
  /** Ends with the first list of printers; later ones still reach the callback and replace it. */
  find(found: (printers: FoundPrinter[]) => void): Promise<void>
  connect(uuid: string): Promise<unknown>
  setPageWidth(millimetres: number, charactersPerLine: number): Promise<unknown>
  print(lines: ReceiptLine[]): Promise<unknown>
}

export interface FoundPrinter {
  name: string
  uuid: string
}

export interface CameraOptions {
  text_title: string
  text_instructions: string
  /** The colour of what is drawn over the picture. */
  camera: 'blue' | 'red'
  flash: 'auto'
  drawSight: boolean
}

export const scanCode: CameraOptions = {
  text_title: '扫一扫',
  text_instructions: '请把相机对准码',
  camera: 'blue',
  flash: 'auto',
  drawSight: true,
}

/** All that a receipt's lines can ask for: the lines come from outside, and each names its operation. */
export const lineOperations = ['appendText', 'appendTextList', 'appendEmptyLine', 'appendFooter', 'appendCut', 'appendBarCode'] as const
export type LineOperation = (typeof lineOperations)[number]

export function isLineOperation(name: unknown): name is LineOperation {
  return lineOperations.includes(name as LineOperation)
}
