/*
 * Checks, through the server's own operations, which discount rules the checkout offers to a
 * member and to a guest, and in what order. The test runs on one shop whose rules pile up, so the
 * later steps depend on those saved before.
 */
import { expect, test } from 'vitest'
import * as components from '#store/components.ts'
import * as integralSet from '#store/integralSet.ts'
import { signIn } from '../../testing.ts'
import { openTestShop } from '../../testShop.ts'

const { server, call } = await openTestShop()

const scene = 'addCount'
const rule = (ic_level: string, ic_discount_ratio: string) => ({
  ic_name: `${ic_level} ${ic_discount_ratio}`, ic_scenes_type: scene, ic_level, ic_level_id: 0, ic_discount_ratio, ic_integral_ratio: '0', ic_birthday_sign: 'all',
})

async function offered(member_id: number) {
  const { data } = await call(components.checkout, { member_id, consumeType: scene, return_param: {} })
  return data.discount_rule_config!.map(({ ic_name }) => ic_name)
}

test('the checkout offers first what leaves the customer least to pay', async () => {
  // Saved in another order than they are expected in, so that the order of saving cannot pass for
  // sorting.
  const rules = [rule('all', '0'), rule('member', '85'), rule('level_3', '8.5'), rule('guest', '100')]
  for (const each of rules) expect((await call(integralSet.setData, each)).code).toBe(200)
  // Another store has rules of its own.
  expect((await (await signIn(server, { store: 2 }))(integralSet.setData, rule('all', '10'))).code).toBe(200)
  // The smaller ratio comes first, yet 0 comes last: it takes nothing off.
  expect(await offered(1)).toEqual(['level_3 8.5', 'member 85', 'all 0'])
  // Member 0 is a guest and gets no rules for members or levels.
  expect(await offered(0)).toEqual(['all 0', 'guest 100'])

  // The scene, level and birthday condition are already taken by "member 85", which the message
  // must name.
  expect(await call(integralSet.setData, rule('member', '50'))).toMatchObject({ code: 400, message: expect.stringContaining('【member 85】') })
  const { data: { list } } = await call(integralSet.getData, { text: 'member 85', pageIndex: 1, pSize: 10 })
  // Sends just the id and the status; a rule that is switched off is offered no more.
  expect((await call(integralSet.setData, { id: list[0]!.id, ic_status: 0 })).code).toBe(200)
  expect(await offered(1)).toEqual(['level_3 8.5', 'all 0'])
})
