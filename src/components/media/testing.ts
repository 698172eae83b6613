import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'

/** The texts of the codes in a picture, as a scanner reads them. */
export async function readCodes(picture: ImageData | Uint8Array) {
  const wasmBinary = new Uint8Array(readFileSync(fileURLToPath(import.meta.resolve('zxing-wasm/reader/zxing_reader.wasm')))).buffer
  prepareZXingModule({ overrides: { wasmBinary } })
  return (await readBarcodes(picture)).map(({ text }) => text)
}
