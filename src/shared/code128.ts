// The widths of each symbol's bars and gaps, in the order of their values; the last one ends a code.
const symbols = `
  212222 222122 222221 121223 121322 131222 122213 122312 132212 221213 221312 231212 112232 122132 122231 113222
  123122 123221 223211 221132 221231 213212 223112 312131 311222 321122 321221 312212 322112 322211 212123 212321
  232121 111323 131123 131321 112313 132113 132311 211313 231113 231311 112133 112331 132131 113123 113321 133121
  313121 211331 231131 213113 213311 213131 311123 311321 331121 312113 312311 332111 314111 221411 431111 111224
  111422 121124 121421 141122 141221 112214 112412 122114 122411 142112 142211 241211 221114 413111 241112 134111
  111242 121142 121241 114212 124112 124211 411212 421112 421211 212141 214121 412121 111143 111341 131141 114113
  114311 411113 411311 113141 114131 311141 411131 211412 211214 211232 2331112`.trim().split(/\s+/)

/** What begins a code in each set of characters, and what changes to it later. */
const sets = { text: { start: 104, change: 100 }, digits: { start: 105, change: 99 } }

/** The widths of a Code 128's bars and of the gaps between them, in turn. Only ASCII texts have one. */
export function code128(text: string) {
  if (!/^[ -~]+$/.test(text)) return []
  const values: number[] = []
  let used: keyof typeof sets | undefined

  function use(set: keyof typeof sets) {
    if (set !== used) values.push(sets[set][used ? 'change' : 'start'])
    used = set
  }

  // Digits take half the room in pairs, which pays from two pairs on.
  for (const part of text.match(/(\d\d){2,}|./g)!) {
    use(part.length > 1 ? 'digits' : 'text')
    if (part.length > 1) values.push(...part.match(/../g)!.map(Number))
    else values.push(part.charCodeAt(0) - 32)
  }
  const check = values.reduce((sum, value, place) => sum + value * place) % 103
  return [...values, check, 106].flatMap((value) => [...symbols[value]!].map(Number))
}

/** The bars as a drawing one unit high, and how wide it is. */
export function barsOf(text: string) {
  let width = 0
  const bars = code128(text).map((part, index) => {
    width += part
    return index % 2 ? '' : `M${width - part} 0h${part}v1h-${part}z`
  })
  return { bars: bars.join(''), width }
}

/** What finds a bill by its bar code: these know no Chinese, but what follows it finds the bill, too. */
export const barCodeOf = (code: string) => code.replace(/^.*[^ -~]/, '')
