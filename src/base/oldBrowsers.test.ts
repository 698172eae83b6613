/*
 * Runs the source of oldBrowsers.ts in a fresh context from which the built-in functions were
 * deleted, so that the supplied ones have to answer. A row holds an expression as text and the
 * value that it gives after a trip through JSON.
 */
import { readFileSync } from 'node:fs'
import { stripTypeScriptTypes } from 'node:module'
import { runInNewContext } from 'node:vm'
import { expect, test } from 'vitest'

/**
 * The context takes plain JavaScript only. The path counts from the working directory, so the
 * tests have to start at the root of the project.
 */
const source = stripTypeScriptTypes(readFileSync('src/base/oldBrowsers.ts', 'utf8'))

/** What a browser without any of these functions makes of an expression once they are supplied. */
function inOldBrowser(expression: string) {
  const missing = ['at', 'findLast', 'findLastIndex', 'toReversed', 'toSorted', 'toSpliced', 'with'].map((name) => `Array.prototype.${name}`)
  const remove = [...missing, 'Object.hasOwn', 'Promise.withResolvers'].map((name) => `delete ${name}`).join('\n')
  // `JSON.stringify` gives undefined for undefined, which can't be parsed. With 'null' instead, a
  // `findLast` without a match is expected as null.
  return JSON.parse(runInNewContext(`${remove}\n${source}\nJSON.stringify(${expression}) ?? 'null'`))
}

test.each([
  ['[[1, 2, 3].at(-1), [1, 2, 3].at(0)]', [3, 1]],
  ['[[1, 2, 3].findLast((n) => n < 3), [1, 2, 3].findLastIndex((n) => n < 3), [1].findLastIndex((n) => n > 1)]', [2, 1, -1]],
  ['[1].findLast((n) => n > 1)', null],
  ['(({ list }) => [list.toSorted(), list.toSorted((a, b) => b - a), list.toReversed(), list])({ list: [2, 3, 1] })', [[1, 2, 3], [3, 2, 1], [1, 3, 2], [2, 3, 1]]],
  ['[[1, 2, 3].toSpliced(1, 1, 8, 9), [1, 2, 3].with(-1, 9)]', [[1, 8, 9, 3], [1, 2, 9]]],
  ['((record) => [structuredClone(record), structuredClone(record).rows === record.rows])({ rows: [{ id: 1 }], none: null })', [{ rows: [{ id: 1 }], none: null }, false]],
  ['[Object.hasOwn({ a: 1 }, "a"), Object.keys(Promise.withResolvers())]', [true, ['resolve', 'reject', 'promise']]],
  ['Object.keys([7])', ['0']],
])('an old browser knows %s', (expression, result) => expect(inOldBrowser(expression)).toEqual(result))
