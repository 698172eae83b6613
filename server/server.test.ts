/*
 * Tests the server from outside, through real HTTP requests to a shop that is started once and
 * shared. Most tests sign in anew with `signIn` and use the returned caller, which sends the
 * session's headers along with each operation. What a test writes stays for those after it, so
 * they compare with an earlier state or use records of their own. The last tests leave the typed
 * caller for raw requests and then make replies fail on purpose.
 */
import { createHash } from 'node:crypto'
import { request } from 'node:http'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import * as checkin from '#store/checkin.ts'
import * as commonHome from '#store/commonHome.ts'
import * as integralSet from '#store/integralSet.ts'
import * as jwt from '#store/jwt.ts'
import * as memberTag from '#store/memberTag.ts'
import * as paidreg from '#store/paidreg.ts'
import * as upload from '#store/upload.ts'
import { addAccount } from './http/accounts.ts'
import { rules } from './http/serve.ts'
import { caller, credentials, password, signIn, startShop } from './testing.ts'
import type { Server } from './testServer.ts'

let server: Server
beforeAll(async () => void (server = await startShop()))
afterAll(() => server.close())

/**
 * The code inside the envelope, not the HTTP status, which is 200 for refused operations as well.
 */
const codeOf = async (reply: Promise<{ code: number }>) => (await reply).code

describe('signing in', () => {
  test('takes the right password with the right signature only', async () => {
    const anybody = caller(server.url)
    const right = credentials('demo', password)
    const session = await anybody(jwt.login, right)
    expect(session).toMatchObject({ code: 200, data: { user_id: 1, access_token: expect.stringMatching(/^\w{64}$/) } })
    expect(session.data.expires).toBeGreaterThan(Date.now() / 1000 + 3600)
    // A wrong password, an unknown name, a signature made for another password and an empty form
    // all get the same code and no data.
    for (const wrong of [credentials('demo', 'wrong'), credentials('nobody', password), { ...right, sign: credentials('demo', 'x').sign }, {} as typeof right]) {
      expect(await anybody(jwt.login, wrong)).toMatchObject({ code: 400, data: null })
    }
  })

  test('waits longer after each wrong password, for that account only', async () => {
    // An account of its own, so that the wait doesn't hold up the tests that sign in with another.
    addAccount(server.db, { username: 'guessed', password, name: '', stores: [1] })
    const anybody = caller(server.url)
    for (let count = 0; count < 6; count++) await anybody(jwt.login, credentials('guessed', 'wrong'))
    // After six failures even the right password has to wait, while the line below shows that
    // another account signs in at once.
    expect((await anybody(jwt.login, credentials('guessed', password))).message).toMatch(/秒后再试/)
    expect(await codeOf(anybody(jwt.login, credentials('demo', password)))).toBe(200)
  })

  test('opens what the account may use and nothing else', async () => {
    const call = await signIn(server)
    expect(await codeOf(call(commonHome.getIndexCount, undefined))).toBe(200)
    expect(await codeOf(caller(server.url)(commonHome.getIndexCount, undefined))).toBe(401)
    // No token and an unknown token both mean nobody is signed in, hence 401. The headers below
    // come with a valid token but name a store, user or library that isn't the account's, hence
    // 403. `1 OR 1` becomes NaN as a number, which is in no list of stores.
    expect(await codeOf(caller(server.url, { ...call.headers, 'Androidapp-Token': 'x' })(commonHome.getIndexCount, undefined))).toBe(401)
    for (const foreign of [{ StoreId: '3' }, { UserId: '2' }, { LibId: '2' }, { StoreId: '1 OR 1' }]) {
      expect(await codeOf(caller(server.url, { ...call.headers, ...foreign })(commonHome.getIndexCount, undefined))).toBe(403)
    }
    // Ends every session in the shared shop, so no later test can go on with a caller from before;
    // each signs in again.
    server.db.sql.run`UPDATE sessions SET expires = 1`
    expect(await codeOf(call(commonHome.getIndexCount, undefined))).toBe(401)
  })

  test('reaches neither another merchant nor a store that is not the account\'s', async () => {
    // A second shop has its own database, where the token of the first is unknown. The answer is
    // therefore 401 and not 403.
    const other = await startShop()
    const call = await signIn(server)
    expect(await codeOf(caller(other.url, call.headers)(commonHome.getIndexCount, undefined))).toBe(401)
    await other.close()

    addAccount(server.db, { username: 'branch', password, name: '', stores: [2] })
    const branch = await signIn(server, { username: 'branch', store: 2 })
    expect((await branch(commonHome.getRoleStoreList, undefined)).data).toHaveLength(1)
    expect(await codeOf(caller(server.url, { ...branch.headers, StoreId: '1' })(commonHome.getIndexCount, undefined))).toBe(403)
    // The branch is signed in properly but asks for the data of user 1, which isn't its own.
    expect(await codeOf(branch(jwt.getAppLocal, { user_id: 1 }))).toBe(403)
    // A rule of store 1, read straight from the database because the branch, working in store 2,
    // has to be refused it.
    const { id } = server.db.sql.get`SELECT id FROM records WHERE kind = 'discountRule' AND store = 1` as { id: number }
    // The calls run one after the other, the change before the deletion, so both meet a rule that
    // still exists.
    expect([await codeOf(branch(integralSet.setData, { id, ic_status: 0 })), await codeOf(branch(integralSet.delData, id))]).toEqual([400, 400])
  })
})

test('the app learns all that it stores of the session', async () => {
  // Signed in at store 2 rather than the first one, so the expected ids show that the reply
  // follows the chosen store.
  const call = await signIn(server, { store: 2 })
  const { data } = await call(jwt.getAppLocal, { user_id: call.user.user_id })
  expect(data).toMatchObject({
    store_local: { storeInfo: { id: 2 }, storeBaseConfig: { consume_base_moneySymbol: '¥' } },
    header_local: { store_id: 2, apply_id: 'local' },
    manageStoreCount: 2,
  })
  // Searches the whole text, so a field with such a name is found at any depth.
  expect(JSON.stringify(data.store_local)).not.toMatch(/password/i)
  // Puts the address together from the parts in the reply, which proves that they fit each other
  // and lead to a picture.
  const logo = await fetch(`${server.url}${data.system_local!.attach_url}${data.store_local!.storeInfo!.logoData!.path}`)
  expect(logo.headers.get('Content-Type')).toBe('image/svg+xml')
})

test('the quick menu is kept for the account', async () => {
  const call = await signIn(server)
  const menu = [{ mark: 'moblieMyCate', icon: 'person', name: '我的' }]
  await call(commonHome.setUserExtend, { relation_user_id: 1, wechat_fast_menu: menu })
  const { data } = await call(commonHome.getUserExtend, { relation_user_id: 1 })
  // The menu goes out as a list and comes back as JSON text, so it has to be parsed before
  // comparing.
  expect(JSON.parse(data!.wechat_fast_menu!)).toEqual(menu)
})

describe('plain records', () => {
  test('are made, changed without losing fields, found and deleted', async () => {
    const call = await signIn(server)
    const { data: { id } } = await call(memberTag.setData, { mti_name: '新客', mti_content: '第一次来' })
    // Sends only the id and one field; the next line expects the name and content from the first
    // call to be still there.
    await call(memberTag.setData, { id, mti_status: '0' })
    expect((await call(memberTag.getItemData, id)).data).toMatchObject({ mti_name: '新客', mti_content: '第一次来', mti_status: '0' })
    expect((await call(memberTag.getMembertagList, { text: '新客', page: 1, pSize: 10 })).data).toMatchObject({ list: [{ id }], page: { totalCount: 1 } })
    expect(await codeOf(call(memberTag.delData, id))).toBe(200)
    expect(await codeOf(call(memberTag.getItemData, id))).toBe(400)
  })

  test('hold nothing that the database can\'t read', async () => {
    const call = await signIn(server)
    // Wraps an empty text in 1100 lists. `JSON.stringify` copes with that, but SQLite's JSON
    // functions stop at a depth of 1000, so one such record could break each query that looks into
    // the data. The search after it shows that the list can still be read.
    const deep = Array.from({ length: 1100 }).reduce((inner) => [inner], '')
    expect(await codeOf(call(memberTag.setData, { mti_name: '深', mti_content: deep as string }))).toBe(400)
    expect(await codeOf(call(memberTag.getMembertagList, { text: '新客', page: 1, pSize: 10 }))).toBe(200)
  })

  test('are deleted in the one form that their page sends', async () => {
    const call = await signIn(server)
    const [offer] = (await call(paidreg.getListData, { status: 1 })).data
    // `as never` gets the wrong shape past the type checker. One operation wants the whole record
    // and is given a list of ids, the other is given an object and refuses it. Only then does the
    // proper form delete the offer.
    expect(await codeOf(call(paidreg.delAll, [offer!.id] as never))).toBe(400)
    expect(await codeOf(call(checkin.delRule, { id: 1 } as never))).toBe(400)
    expect(await codeOf(call(paidreg.delAll, offer!))).toBe(200)
  })

  test('stay while they are in use', async () => {
    const call = await signIn(server)
    const tag = (await call(memberTag.getAllTag, undefined)).data[0]!
    // Gives the tag to member 1, which is what makes the deletion fail. The last line checks that
    // the refusal left the member's tag in place.
    await call(memberTag.setTagData, { memberId: 1, memberTagData: [tag] })
    expect(await call(memberTag.delData, tag.id)).toMatchObject({ code: 400, message: '标签使用中，不能删除' })
    expect((await call(memberTag.getTagData, { memberId: 1 })).data.haveTag).toMatchObject([{ id: tag.id }])
  })
})

describe('pictures', () => {
  // The file name holds folders and a foreign ending, and neither may show up in the stored name.
  const send = async (content: BlobPart, type = 'image/png') =>
    (await signIn(server))(upload.image, { file: new File([content], '../../x.html', { type }) })

  test('are stored under a name of the server and sent as what they are', async () => {
    const png = new Uint8Array([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a, 1, 2, 3])
    // Announced as `text/html`, yet stored and sent as PNG: the content decides on the type, not
    // what the sender says.
    const { data } = await send(png, 'text/html')
    expect(data.path).toMatch(/^\w+\.png$/)
    const reply = await fetch(`${server.url}/api/files/${data.path}`)
    expect(reply.headers.get('Content-Type')).toBe('image/png')
    expect(reply.headers.get('X-Content-Type-Options')).toBe('nosniff')
    expect(new Uint8Array(await reply.arrayBuffer())).toEqual(png)
  })

  test('must be pictures of a reasonable size', async () => {
    // Markup announced as PNG is refused.
    expect((await send('<svg onload="alert(1)">')).code).toBe(400)
    expect((await send(new Uint8Array(6 * 2 ** 20))).code).toBe(400)
    // A body this large must still get an envelope with a code, not a broken connection.
    expect((await send(new Uint8Array(30 * 2 ** 20))).code).toBe(400)
  })
})

test('no request brings the server down, and no nonsense changes anything', async () => {
  const { headers } = await signIn(server)
  // One hash for each table, so that a failed comparison names the table that changed without
  // printing all its rows.
  const state = () => ['members', 'documents', 'changes', 'records', 'settings', 'stores', 'accounts'].map((table) =>
    [table, createHash('sha256').update(JSON.stringify(server.db.prepare(`SELECT * FROM ${table}`).all())).digest('hex')])
  const before = state()
  // Broken JSON, JSON of the wrong shape, names that mean something to JavaScript objects, and ids
  // that don't exist.
  const nonsense = ['', 'null', '[]', '"x"', '{', '{"__proto__":{"id":1}}', '{"id":"x"}', '{"id":{}}', '{"member_id":{"toString":1}}', '{"id":99999999}', '[[]]', '{"member_id":1e99}', '{"member_id":[1],"page":-1}']
  const ask = async (method: string, path: string, body: string) => {
    // GET and DELETE carry the nonsense in `id`, next to a page that is no number and a text given
    // twice. For paths ending in `update` the id matches no record, so even an acceptable body has
    // nothing to change.
    const query = method === 'GET' || method === 'DELETE' ? `?id=${encodeURIComponent(body)}&page=x&text[]=1&text[]=2` : path.endsWith('update') ? '?id=99999999' : ''
    const reply = await fetch(`${server.url}/api/${path}${query}`, { method, headers, ...(method !== 'GET' && { body }) })
    const answer = await reply.json()
    // Method, path and body are put into the compared object only so that a failure shows which
    // request caused it.
    expect({ method, path, body, ...answer }).toMatchObject({ code: expect.any(Number), message: expect.any(String) })
    expect(answer.code, `${method} ${path} ${body}`).not.toBe(500)
  }
  // All requests share the headers of one session, so logout is left out of the round.
  for (const { operation: { method, path, updatePath } } of rules.filter(({ operation }) => operation !== jwt.logout)) {
    // The requests for one rule run at the same time, the rules one after another. An operation
    // with an `updatePath` is asked in both ways.
    await Promise.all(nonsense.flatMap((each) => [ask(method, path, each), ...(updatePath ? [ask('PUT', updatePath, each)] : [])]))
  }
  expect(state()).toEqual(before)
  await expect((await fetch(`${server.url}/api/v3/nothing`, { headers })).json()).resolves.toMatchObject({ code: 404 })
})

test('no path leaves the folder of the app', async () => {
  // `fetch` would resolve the dots before sending, whereas `request` sends the path as written.
  // `resume` throws the body away, so that the reply can end. The path is returned with the status
  // so that a mismatch names it.
  const statusOf = (path: string) => new Promise((resolve) => request(server.url, { path }, (reply) => resolve([path, reply.resume().statusCode])).end())
  const outside = ['/../package.json', '/..%2fpackage.json', '/%2e%2e/package.json', '/assets/../../package.json', '/%00', '/%', '//etc/passwd']
  expect(await Promise.all(outside.map(statusOf))).toEqual(outside.map((path) => [path, 404]))
})

test('the next reply can be refused, delayed, dropped or lost', async () => {
  const call = await signIn(server)
  const count = async () => (await call(memberTag.getAllTag, undefined)).data.length
  const before = await count()
  const add = () => call(memberTag.setData, { mti_name: '再来' })
  // Each fault is used up by the next request for that operation. `count` asks for another
  // operation and so doesn't consume it.
  server.next(memberTag.setData, 'refuse')
  expect((await add()).code).toBe(400)
  server.next(memberTag.setData, 'lose')
  await expect(add()).rejects.toThrow('terminated')
  // Covers the refused and the lost request together: neither has added a tag.
  expect(await count()).toBe(before)
  server.next(memberTag.setData, 'drop')
  await expect(add()).rejects.toThrow('terminated')
  // The caller sees the same error as after `lose`, but here the tag was made. Only counting tells
  // the two apart.
  expect(await count()).toBe(before + 1)
  server.next(memberTag.setData, { delay: 50 })
  expect((await add()).code).toBe(200)
})
