import { barsOf } from '#shared/code128.ts'
import type { ReceiptLine } from '#store/invoice.ts'
import { isLineOperation } from './device.ts'

const PIXELS_PER_MILLIMETRE = 96 / 25.4
// What a receipt printer can't reach at each side.
const margins: Record<number, number> = { 48: 0, 58: 5, 80: 4 }
const alignments: Record<string, string> = { 1: 'center', 2: 'right', center: 'center', right: 'right' }
const fontSizes: Record<string, string> = { small: '0.85em', middle: '1.3em', big: '1.7em', large: '1.7em' }

interface Paper {
  millimetres: number
  charactersPerLine: number
}

let frame: HTMLIFrameElement | undefined

/** Opens the browser's print dialog for a receipt and waits until it has closed. */
export async function printOnPaper(lines: ReceiptLine[], paper: Paper) {
  const { millimetres: width } = paper
  const page = await openPage(width)
  page.document.body.append(...drawOnPaper(lines, paper))
  // The paper comes off a roll: its length is that of the longest slip.
  const length = Math.max(...Array.from(page.document.body.children, ({ clientHeight }) => clientHeight)) / PIXELS_PER_MILLIMETRE
  addStyle(page.document, `@page { size: ${width}mm ${Math.max(Math.ceil(length) + 1, width)}mm; margin: 0 }`)

  await new Promise<unknown>((resolve) => {
    let opened = false
    page.addEventListener('beforeprint', () => (opened = true))
    page.addEventListener('afterprint', resolve)
    // Some browsers never say that printing has ended; but nobody can tap the app while the dialog is open.
    addEventListener('pointerdown', resolve, { once: true, capture: true })
    page.print()
    if (!opened) resolve(undefined)
  })
}

/** A hidden page of its own. It stays until the next receipt, since some browsers draw it after the dialog has closed. */
async function openPage(width: number) {
  frame?.remove()
  frame = document.createElement('iframe')
  frame.srcdoc = '<!doctype html><html lang="zh-CN"><title>小票</title>'
  frame.style.cssText = `position: fixed; left: -200mm; width: ${width}mm; height: 1px; border: 0`
  frame.setAttribute('aria-hidden', 'true')
  // Else Tab would lead into it, and not back to the page.
  frame.tabIndex = -1
  // A page can't be printed from within its own load event.
  const loaded = new Promise((resolve) => frame!.addEventListener('load', () => setTimeout(resolve), { once: true }))
  document.body.append(frame)
  await loaded
  addStyle(frame.contentDocument!, 'body { margin: 0 }')
  return frame.contentWindow as Window & typeof globalThis
}

const addStyle = (page: Document, text: string) => page.head.append(styleOf(text))

function styleOf(text: string) {
  const style = document.createElement('style')
  style.textContent = text
  return style
}

/** A receipt as it is printed, for a page or a shadow of its own. */
export function drawOnPaper(lines: ReceiptLine[], { millimetres: width, charactersPerLine }: Paper) {
  const margin = margins[width] ?? 4
  const style = styleOf(`
    section { padding: 1mm ${margin}mm 0; font: ${(width - 2 * margin) / charactersPerLine / 0.62}mm/1.35 monospace; color: #000; overflow: hidden; break-inside: avoid }
    section + section { break-before: page }
    div { min-height: 1.35em; white-space: pre-wrap; overflow-wrap: anywhere }
    svg { display: block; width: 100%; height: 10mm; margin: 1mm 0 }
    .row { display: flex; gap: 1ch }
    .row > span { flex: 1; min-width: fit-content; text-align: right }
    .row > span:first-child { flex: 2; min-width: 0; text-align: left }`)
  return [style, ...slipsOf(lines).map((slip) => {
    const section = document.createElement('section')
    section.append(...slip.map(draw))
    return section
  })]
}

/** What lies between two cuts is one piece of paper. */
function slipsOf(lines: ReceiptLine[]) {
  const slips: ReceiptLine[][] = [[]]
  for (const line of lines) {
    if (line.f === 'appendCut') slips.push([])
    else if (isLineOperation(line.f)) slips.at(-1)!.push(line)
  }
  return slips.filter((slip) => slip.length)
}

function draw({ f, c, Alignment, BTPFont }: ReceiptLine) {
  if (f === 'appendBarCode') return drawBarCode(String(c))
  const line = document.createElement('div')
  if (f === 'appendTextList') {
    line.className = 'row'
    line.append(...[c].flat().map((text) => {
      const column = document.createElement('span')
      column.textContent = String(text ?? '')
      return column
    }))
  } else {
    line.textContent = f === 'appendEmptyLine' ? '' : String(c ?? '')
    line.style.textAlign = alignments[String(Alignment)] ?? (f === 'appendFooter' ? 'center' : 'left')
  }
  line.style.fontSize = fontSizes[String(BTPFont)] ?? ''
  return line
}

/** As wide as can be printed: scanners find the white that they need at both ends in the margins. */
function drawBarCode(text: string) {
  const { bars, width } = barsOf(text)
  const [code, path] = (['svg', 'path'] as const).map((name) => document.createElementNS('http://www.w3.org/2000/svg', name))
  code!.setAttribute('viewBox', `0 0 ${width} 1`)
  code!.setAttribute('preserveAspectRatio', 'none')
  path!.setAttribute('d', bars)
  code!.append(path!)
  return code!
}
