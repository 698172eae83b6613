/*
 * Walks through an agent's reward from its setup to its payment. The package and the level that
 * grants it are made on the screen, the agent and the friend are tied together by direct calls to
 * the server, and a cash purchase at the till then brings the commission.
 */
import * as market from '#store/market.ts'
import { signIn } from '../server/testing.ts'
import { journey } from './app.ts'
import { press } from './screen.ts'
import { payCash, readCard } from './till.ts'

journey('says what agents earn by a friend\'s first purchase, and pays them that', async (app) => {
  const { page, server } = app
  await app.open('/plugin/market/package')
  await app.tap('添加')
  await app.type('权益名称', '新客开单礼')
  await app.type('佣金', '3')
  await app.type('佣金比例', '100')
  await app.type('赠送积分', '20')
  // Refused, as 100 percent is over the limit; the form stays open for the second try.
  await app.tap('保存')
  await app.see('支持0到99.9')
  await app.type('佣金比例', '10')
  await app.tap('保存')
  await app.row('新客开单礼').see('¥3 + 10%')

  await app.open('/plugin/market/level')
  await app.row('默认').tap(/茶友/)
  await app.tap('一级')
  await press(page.locator('.rows-field', { hasText: '首次消费时' }).getByRole('button', { name: '添加权益' }))
  await app.row('新客开单礼').tap(/新客开单礼/)
  await app.see('赠送 20积分')
  await app.tap('保存')
  await app.see('修改分佣等级成功')

  const call = await signIn(server)
  const [agent, friend] = ['10001', '10002'].map((card) => Number(server.db.sql.get`SELECT id FROM members WHERE card = ${card}`!.id))
  const { id } = (await call(market.getLevelList, undefined)).data[0]!
  await call(market.setMarketMember, { pfm_member_id: agent!, pfm_level_id: id, pfm_weights: 0 })
  // Comes before the purchase, which has to find the friend bound to the agent.
  await call(market.marketBindMember, { memberId: friend!, parentMemberId: agent! })

  await app.open('/service/quickconsume')
  await readCard(app, '10002')
  // Makes the sum easy to follow: 13 percent of 100 is 13, and 8 in fixed amounts gives the 21
  // below.
  await app.type('消费金额', '100')
  await payCash(app, '100')
  await app.see('是否打印小票?')
  await app.tap('否')
  await app.open('/plugin/market/order')
  // 5 and 3 yuan, 3 and 10 percent.
  await app.row('陆一鸣 首次消费').see('¥21')
})
