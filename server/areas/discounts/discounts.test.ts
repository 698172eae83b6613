import { expect, test, vi } from 'vitest'
import * as components from '#store/components.ts'
import * as hyryx from '#store/hyryx.ts'
import * as integralSet from '#store/integralSet.ts'
import * as memberList from '#store/memberList.ts'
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
  const rules = [rule('all', '0'), rule('member', '85'), rule('level_3', '8.5'), rule('guest', '100')]
  for (const each of rules) expect((await call(integralSet.setData, each)).code).toBe(200)
  // Another store has rules of its own.
  expect((await (await signIn(server, { store: 2 }))(integralSet.setData, rule('all', '10'))).code).toBe(200)
  expect(await offered(1)).toEqual(['level_3 8.5', 'member 85', 'all 0'])
  expect(await offered(0)).toEqual(['all 0', 'guest 100'])

  expect(await call(integralSet.setData, rule('member', '50'))).toMatchObject({ code: 400, message: expect.stringContaining('【member 85】') })
  const { data: { list } } = await call(integralSet.getData, { text: 'member 85', pageIndex: 1, pSize: 10 })
  expect((await call(integralSet.setData, { id: list[0]!.id, ic_status: 0 })).code).toBe(200)
  expect(await offered(1)).toEqual(['level_3 8.5', 'all 0'])
})

test('a member day is a weekday, with Sunday as the seventh, or a day of the month', async () => {
  const { data: { membercardlevel_id: phr_level_id } } = await call(memberList.getItemData, 1)
  for (const [phr_name, phr_type, phr_day] of [['周日', 1, 7], ['周一', 1, 1], ['5号', 2, 5]] as const) {
    await call(hyryx.setRuleData, { phr_name, phr_type, phr_day, phr_level_id, phr_discount_proportion: 90, phr_integral_multiple: 1 } as hyryx.MemberDayRule)
  }
  // The first one is a Sunday.
  for (const [day, names] of [[5, ['周日', '5号']], [6, ['周一']]] as const) {
    vi.useFakeTimers({ now: new Date(2031, 0, day, 12), toFake: ['Date'] })
    const { data } = await (await signIn(server))(components.checkout, { member_id: 1, consumeType: scene, return_param: {} })
    expect(data.other_settle_config!.hyryxRuleData!.map(({ phr_name }) => phr_name)).toEqual(names)
  }
})
