/*
 * Checks what the operation builders put on the wire, by calling real operations of several
 * stores. A fake transport keeps the latest request in `sent` and answers with success, so a test
 * calls an operation and then looks at `sent`. The last test replaces that transport and doesn't
 * restore it, so a test placed after it would get its reply.
 */
import { expect, test } from 'vitest'
import { addinvoice } from './commonConsume.ts'
import { addBufferData } from './erpIn.ts'
import { createForm, setFormData, updateForm } from './formfield.ts'
import { login } from './jwt.ts'
import { setData as setMember } from './memberList.ts'
import * as memberTag from './memberTag.ts'
import { post, useTransport, type Request } from './operation.ts'
import { speaking } from './twins.ts'

let sent: Request
useTransport(async (request) => {
  sent = request
  return { code: 200, message: '', data: null }
})

// The id is cut to a whole number and must be above 0 to mean an update: '7.9' becomes 7, -3 is
// too small, and undefined can't be parsed and counts as 0.
test.each([
  ['7', 'PUT', 'v3/member/update?id=7', true],
  ['7.9', 'PUT', 'v3/member/update?id=7', true],
  [-3, 'POST', 'v3/member/create', false],
  ['', 'POST', 'v3/member/create', false],
  [undefined, 'POST', 'v3/member/create', false],
])('a record with the id %s is saved by %s %s; sent again when in doubt: %s', async (id, method, path, repeatable) => {
  await setMember({ id } as never)
  // The body keeps the id as it was given, '7.9' for instance; just the address gets the whole
  // number. `toEqual` ignores properties that are undefined, such as `extras` here.
  expect(sent).toEqual({ method, path, repeatable, body: { id } })
})

test('an id alone travels in the address, also as the one element of a list', async () => {
  await memberTag.getItemData('7')
  expect(sent).toMatchObject({ method: 'GET', path: 'v3/member-tag/view?id=7', repeatable: true })
  // The list becomes text before it is parsed: [7] gives '7'. [7, 8] would give '7,8' and so 7
  // alone, which is why this works for one element and no more.
  await memberTag.delData([7] as never)
  expect(sent).toMatchObject({ method: 'DELETE', path: 'v3/member-tag/delete?id=7', repeatable: true })
})

test('what books something is never sent again on its own', async () => {
  await addinvoice({} as never)
  expect(sent.repeatable).toBe(false)
})

test('drafts and custom forms have endings of their own', async () => {
  await addBufferData({ id: 4 } as never)
  expect(sent.path).toBe('v3/erp-in/editbut?id=4')
  await setFormData({ name: 'survey', fieldTemplateData: { id: '4' } })
  expect(sent.path).toBe(updateForm.path)
  await setFormData({ name: 'survey', fieldTemplateData: {} })
  expect(sent.path).toBe(createForm.path)
})

test('signing in sends a form', async () => {
  await login({ username: 'a', password: 'b', sign: 'c' })
  expect([...(sent.body as FormData)]).toEqual([['username', 'a'], ['password', 'b'], ['sign', 'c']])
})

test('a twin has its own names on the wire only', async () => {
  const asked = speaking({ pfm_: 'pmm_', fxzx: 'market', Fxzx: 'Market' })(post<object, object>('market/v1/member/create'))
  useTransport(async (request) => {
    sent = request
    return { code: 200, message: '', data: [{ pmm_take_market_amount: 5, mem_memberName: '王' }] }
  })
  // `xpfm_` shows that a prefix counts only at the start of a name, and its null that empty values
  // pass. In the reply, market is exchanged in the middle of a name, too.
  expect((await asked({ pfm_level_id: 3, fxzxId: 7, rows: [{ xpfm_: null }] })).data).toEqual([{ pfm_take_fxzx_amount: 5, mem_memberName: '王' }])
  expect(sent.body).toEqual({ pmm_level_id: 3, marketId: 7, rows: [{ xpfm_: null }] })
})
