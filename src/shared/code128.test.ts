/*
 * Paints the widths from code128 as an image and expects a reader to find the same text in it.
 */
import { expect, test } from 'vitest'
import { readCodes } from '#components/media/testing.ts'
import { code128 } from './code128.ts'

const everything = String.fromCharCode(...Array.from({ length: 95 }, (_, index) => index + 32))

test.each(['XF26120106360431', '1234', '12345', 'A12345B678', '7', everything.slice(0, 48), everything.slice(48)])('scanners read the bar code of %s', async (text) => {
  // Even places are white. A code has an odd number of widths, so the margin after it is white,
  // too.
  const row = [20, ...code128(text), 20].flatMap((width, index) => Array<number>(width * 2).fill(index % 2 ? 0 : 255))
  const data = new Uint8ClampedArray(Array.from({ length: 20 }, () => row).flat().flatMap((grey) => [grey, grey, grey, 255]))
  expect(await readCodes({ data, width: row.length, height: 20 } as ImageData)).toEqual([text])
})
