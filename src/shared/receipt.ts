import type { PrintField } from '#store/cloudprinter.ts'
import type { Store } from '#store/commonSettings.ts'
import type { ReceiptLine } from '#store/invoice.ts'

// What stands on a receipt. Each kind of bill has its fields, and the store chooses among them and puts them in order.

const papers: Record<string, { millimetres: number; charactersPerLine: number }> = {
  '48mm': { millimetres: 48, charactersPerLine: 20 },
  '58mm': { millimetres: 58, charactersPerLine: 29 },
  '80mm': { millimetres: 80, charactersPerLine: 36 },
}

/** Others are printed as the most usual one. */
export const paperOf = (width?: string) => papers[width ?? ''] ?? papers['58mm']!

export const plain = (text: string): ReceiptLine => ({ f: 'appendText', c: text })
export const centred = (text: string, BTPFont?: string): ReceiptLine => ({ f: 'appendText', c: text, Alignment: 1, BTPFont })
export const row = (...columns: string[]): ReceiptLine => ({ f: 'appendTextList', c: columns })

/** Brings the end of a receipt out of the printer. */
export const ending: ReceiptLine[] = [...Array.from({ length: 4 }, () => row('', '')), { f: 'appendCut', c: '' }]

export const copiesOf = (receipt: ReceiptLine[], copies: number) =>
  Array.from({ length: copies }, (_, copy) => copy ? [...ending, ...receipt] : receipt).flat()

/** The value is a setting, or a sample of what stands there. */
type Field = [name: string, label: string, place: number, value: string | number]

const usual: Field[] = [
  ['title', '标题', 1, ''],
  ['cashier', '收银员', 2, '张三'],
  ['billcode', '单据号', 3, 'ZC11164586387010xxxxx974'],
  ['date', '日期', 4, '2022年1月1日 20:00:00'],
  ['payType', '消费方式', 6, '90'],
  ['handlepay', '应收金额', 7, '90'],
  ['realpay', '实收金额', 8, '90'],
  ['paydetail', '支付详情', 9, '混合支付'],
  ['memberName', '昵称', 10, '顾客'],
  ['memberNumber', '会员卡号', 11, 1],
  ['memberMoneyCount', '储值', 12, 99],
  ['memberPointsCount', '积分', 13, 88],
  ['memberNumberCount', '次数', 14, 10],
  ['noMember', '非会员', 15, '非会员'],
  ['note', '备注', 15, '消费收银'],
  ['telephone', '商家电话', 16, ''],
  ['foot', '自定义脚注', 17, ''],
  ['brcode', '订单条形码', 19, ''],
]

const fuel: Field[] = [
  ['reward', '加油员', 2, '加油员姓名'],
  ['consumeOilList', '加油明细', 5, '**************明细**************'],
  ['payType', '消费方式', 6, '购买'],
]

/** The kinds of bills that have a template, in the order of their tabs, with what only they say. */
export const templates: Record<string, { label: string; own: Field[] }> = {
  consume: { label: '消费收银', own: [['goodslist', '商品列表', 5, '**************商品**************']] },
  quickConsume: { label: '快速消费', own: [] },
  addCount: { label: '增加计次', own: [['countGoodsList', '充次详情', 5, '************充次详情************']] },
  addGroupCount: { label: '套餐充次', own: [['countGroupGoodsList', '充次详情', 5, '************充次详情************']] },
  deductCount: { label: '计次消费', own: [['deductCountList', '计次详情', 5, '************计次详情************']] },
  rechargeMoney: { label: '会员充值', own: [['rechargeMoneyDetail', '充值详情', 5, '************充值详情************']] },
  addDuration: { label: '增加计时', own: [['addDurationDeatail', '充时详情', 5, '************充时详情************']] },
  addGroupDuration: { label: '套餐充时', own: [['addGroupDurationDeatail', '充时详情', 5, '************充时详情************']] },
  deductDuration: { label: '计时消费', own: [['deductDurationList', '计时详情', 5, '************计时详情************']] },
  deductMoney: { label: '储值扣费', own: [['deductMoneyData', '扣除储值', 5, 10]] },
  deductPoint: { label: '积分操作', own: [['deductPointData', '变更积分', 5, '+/-10']] },
  oilConsume: { label: '油品收银', own: fuel },
  selfhelpRefuel: { label: '自助加油', own: fuel },
}

/** The fields that list what was sold. */
export const lists = Object.values(templates).flatMap(({ own }) => own.filter(([, , , value]) => String(value).startsWith('*')).map(([name]) => name))

export type PrintFields = Record<string, PrintField>

/** Texts that the store may write itself. */
export const ownTexts = ['title', 'telephone', 'foot']

/** What they are unless it does. */
export const textsOf = ({ name = '', contact_tel, address }: Partial<Store> = {}): Parts =>
  ({ title: name, telephone: contact_tel, foot: [address, '谢谢惠顾，欢迎再次光临'].filter(Boolean).join('\n') })

/** What the store calls stored value and points. */
export interface Units {
  balance: string
  points: string
}

export const inUnits = (text: string, { balance, points }: Units) => text.replace('储值', balance).replace('积分', points)

/** The fields of a kind of bill as the store has set them. A kind without a template says what a sale says. */
export function fieldsOf(kind: string, stored: Record<string, Partial<PrintField>> = {}, units: Units = { balance: '储值', points: '积分' }): PrintFields {
  return Object.fromEntries([...usual, ...(templates[kind] ?? templates.consume!).own].map(([name, label, place, value]) => {
    const { sort, status, value: chosen } = stored[name] ?? {}
    const setting = name === 'memberNumber' ? Number(chosen ?? value) : ownTexts.includes(name) ? chosen ?? value : value
    return [name, { name, label: inUnits(label, units), sort: String(sort ?? '') || String(place), status: Number(status ?? 1), value: setting }]
  }))
}

export const inOrder = (fields: PrintFields) => Object.values(fields).sort((one, other) => Number(one.sort) - Number(other.sort))

/** What there is to say in each field: a text, or a list of lines. What is missing is left out. */
export type Parts = Record<string, string | ReceiptLine[] | undefined>

/** The same for what is printed and for what the store sees while it chooses. */
export function receiptBy(fields: PrintFields, parts: Parts, width?: string): ReceiptLine[] {
  const { charactersPerLine } = paperOf(width)
  const across = (text: string, mark: string) => {
    // A Chinese character is as wide as two others.
    const room = Math.max(charactersPerLine - Array.from(text).reduce((sum, character) => sum + (character > '\u2E7F' ? 2 : 1), 0), 0)
    return plain(mark.repeat(room / 2) + text + mark.repeat((room + 1) / 2))
  }

  function linesOf({ name, label, value }: PrintField): ReceiptLine[] {
    const part = parts[name]
    if (typeof part === 'object') {
      const heading = String(value).replaceAll('*', '')
      return part.length ? [heading === value ? across(label, '-') : across(heading, '*'), ...part, across('', '-')] : []
    }
    const text = ownTexts.includes(name) && String(value).trim() || part
    if (!text) return []
    switch (name) {
      case 'title': return [centred(text, 'middle')]
      case 'foot': return text.split('\n').map((line) => centred(line))
      case 'noMember': return [plain(text)]
      case 'brcode': return [{ f: 'appendBarCode', c: text, Alignment: 1 }]
      case 'memberNumber': return [plain(`${label} : ${String(value) === '1' ? partlyHidden(text) : text}`)]
      default: return [plain(`${label} : ${text}`)]
    }
  }

  return inOrder(fields).filter(({ status }) => String(status) === '1').flatMap(linesOf)
}

/** A receipt may be found by anybody. */
const partlyHidden = (card: string) => card.slice(0, 4) + '*'.repeat(card.slice(4, 8).length) + card.slice(8)
