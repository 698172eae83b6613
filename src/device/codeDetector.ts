import type { BarcodeDetector, BarcodeFormat } from 'barcode-detector/ponyfill'

type Detector = Pick<BarcodeDetector, 'detect'>

const formats: BarcodeFormat[] = ['qr_code', 'ean_13', 'ean_8', 'upc_a', 'upc_e', 'code_128', 'code_39', 'itf']

/** The browser's own detector, else one that comes with the app. */
export async function codeDetector(): Promise<Detector> {
  const Own = (globalThis as { BarcodeDetector?: typeof BarcodeDetector }).BarcodeDetector
  // On phones without the services that it needs the detector exists, but reads nothing.
  const readable = (await Own?.getSupportedFormats().catch(() => undefined)) ?? []
  return Own && readable.includes('qr_code') ? new Own({ formats }) : bundledDetector()
}

async function bundledDetector() {
  const [{ BarcodeDetector, prepareZXingModule }, { default: address }] = await Promise.all([
    import('barcode-detector/ponyfill'),
    import('zxing-wasm/reader/zxing_reader.wasm?url'),
  ])
  await prepareZXingModule({ overrides: { locateFile: () => address }, fireImmediately: true })
  return new BarcodeDetector({ formats })
}
