/*
 * Runs each rule over two lists: values it must let pass with `true`, and values for which it must
 * give back the message it was made with.
 */
import { expect, test } from 'vitest'
import { amount, assignedMobile, count, email, figure, landline, mobile, payment, percent, phone, required, type Rule } from './rules.ts'

// Most rules have '' on the right side, as an empty field breaks only `required`. Some wrong
// values fit the form and fail by the range: '0.00' is 0, below 0.01. Others are numbers to
// `Number`, such as '1e3', and fail by the form. ' 12.5 ' passes because text is trimmed first.
test.each<[string, Rule, unknown[], unknown[]]>([
  ['required', required('!'), ['a', 0], ['', ' ', null, undefined]],
  ['amount', amount('!'), ['', '0', '12', '12.5', '0.05', 12.25], ['-1', '12.345', '.', '1.', 'abc', '1e3', 'Infinity']],
  ['amount above 0', amount('!', { min: 0.01 }), ['', '0.01'], ['0', '0.00']],
  ['payment', payment('!', { max: 80 }), ['', '.5', '0.01', ' 12.5 ', '80'], ['0', '0.00', '1.234', '5.', '5a', '80.01']],
  ['percent', percent('!'), ['0', '99.99', '100'], ['100.01', '-1']],
  ['count', count('!'), ['', '0', '12'], ['1.5', '-1', '+1']],
  ['count from 1 to 5', count('!', { min: 1, max: 5 }), ['1', 5], ['0', '6']],
  ['figure from 1 to 100', figure('!', { min: 1, max: 100 }), ['', '80', '99.5', '100.00'], ['0', '0.5', '100.01', '101', '080', '1.234', '1.', '1e1']],
  ['mobile', mobile('!'), ['13800000000', '19900000000'], ['12000000000', '1380000000', '0571-88888888']],
  ['assigned mobile', assignedMobile('!'), ['13000000000', '16600000000', '19900000000'], ['14200000000', '15400000000', '16100000000', '17900000000', '19400000000']],
  ['phone', phone('!'), ['13800000000', '0571-88888888', '01088888888'], ['88888888', '1088888888']],
  ['landline', landline('!'), ['', '010-88888888', '01088888888', '0571-8888888'], ['13800000000', '88888888']],
  ['email', email('!'), ['a.b@my-shop.com.cn', 'caiwu@tea.info'], ['a@b', 'a b@c.cn', '@c.cn', 'a@b.cn，', 'a@-b.cn']],
])('%s', (_, rule, right, wrong) => {
  // Filtering leaves the offending values themselves, so a failure names them.
  expect(right.filter((value) => rule(value) !== true)).toEqual([])
  expect(wrong.filter((value) => rule(value) !== '!')).toEqual([])
})
