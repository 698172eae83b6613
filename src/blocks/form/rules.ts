// Rules for fields. An empty field breaks only the rule that it is required.

export interface Rule {
  (value: unknown): true | string
  /** The keyboard that suits what may be typed. */
  inputmode?: 'decimal' | 'numeric' | 'tel' | 'email'
  /** The field can't stay empty, which its label then says. */
  required?: boolean
}

interface Range {
  min?: number
  max?: number
}

export const required = (message: string): Rule => Object.assign((value: unknown) => text(value) !== '' || message, { required: true })

export const isRequired = (rules: readonly Rule[]) => rules.some((rule) => rule.required)

/** Money, with two decimals at most. */
export const amount = (message = '请输入正确的金额，最多两位小数', range: Range = {}) => number(message, /^\d+(\.\d{1,2})?$/, range)

/** Money that changes hands: more than nothing. */
export const payment = (message = '请输入小数点两位以内的金额', range: Range = {}) => number(message, /^(\d+|\d*\.\d{1,2})$/, { min: 0.01, ...range })

/** A percentage, with two decimals at most. */
export const percent = (message = '请输入 0 到 100 之间的数，最多两位小数', range: Range = {}) =>
  number(message, /^\d+(\.\d{1,2})?$/, { max: 100, ...range })

/** Whole things: pieces, uses, minutes, days, points. */
export const count = (message = '请输入非负整数', range: Range = {}) => number(message, /^\d+$/, range)

/** A figure as one writes it, with two decimals at most and no zeros before it. */
export const figure = (message = '请输入正确的数值', range: Range = {}) => number(message, /^(0|[1-9]\d*)(\.\d{1,2})?$/, range)

export const mobile = (message = '手机号不正确') => written(message, /^1[3-9]\d{9}$/, 'tel')

/** A mobile number that somebody can have: not all blocks are given out. */
export const assignedMobile = (message = '手机号不正确') =>
  written(message, /^1(3\d|4[014-9]|5[0-35-9]|6[2567]|7[0-8]|8\d|9[0-35-9])\d{8}$/, 'tel')

/** A mobile number or a landline. */
export const phone = (message = '联系电话不正确') => written(message, /^(1[3-9]\d{9}|0\d{2,3}-?\d{7,8})$/, 'tel')

export const landline = (message = '固话号不正确') => written(message, /^0\d{2,3}-?\d{7,8}$/, 'tel')

/** As browsers test it, with a dot behind the @. */
export const email = (message = '邮箱地址不正确') =>
  written(message, /^[\w.!#$%&'*+/=?^`{|}~-]+@[a-z\d]([a-z\d-]*[a-z\d])?(\.[a-z\d]([a-z\d-]*[a-z\d])?)+$/i, 'email')

function number(message: string, form: RegExp, { min = 0, max = Infinity }: Range): Rule {
  const formRule = written(message, form, form.test('0.5') ? 'decimal' : 'numeric')
  const inRange = (value: unknown) => text(value) === '' || (Number(value) >= min && Number(value) <= max)
  return Object.assign((value: unknown) => formRule(value) === true && inRange(value) || message, { inputmode: formRule.inputmode })
}

/** A text of a form of its own. */
export function written(message: string, form: RegExp, inputmode: Rule['inputmode']): Rule {
  return Object.assign((value: unknown) => text(value) === '' || form.test(text(value)) || message, { inputmode })
}

function text(value: unknown) {
  return String(value ?? '').trim()
}
