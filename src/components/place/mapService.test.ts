/*
 * Checks the exact text of a signed request and which replies are accepted.
 */
import { createHash } from 'node:crypto'
import { expect, test } from 'vitest'
import { readReply, signedRequest } from './mapService.ts'

test('signs the request as it is sent', () => {
  const request = '/ws/geocoder/v1?callback=qv&get_poi=0&key=MAP-KEY&location=31.23042,121.47370&output=jsonp&poi_options=address_format=short'
  const signature = createHash('md5').update(`${request}secret`).digest('hex')
  expect(signedRequest('MAP-KEY', '31.23042,121.47370', 'secret')).toBe(`${request}&sig=${signature}`)
})

test('reads the record in the reply and nothing else', () => {
  // The bracket inside the address must not end the record early.
  expect(readReply('qv({"status":0,"result":{"address":"外滩(北)"}});\n').result).toEqual({ address: '外滩(北)' })
  // `qv({a:1})` has the right outer form and fails only as JSON; the others already fail the
  // pattern.
  for (const script of ['qv(alert(1))', 'qv([1])', 'qv({"a":1});alert(1)', 'qv({a:1})', '<html>', '']) {
    expect(() => readReply(script), script).toThrow()
  }
})
