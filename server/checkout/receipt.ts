import type { CloudPrinter } from '#store/cloudprinter.ts'
import type { Printable, ReceiptLine } from '#store/invoice.ts'
import type { Context } from '../http/serve.ts'
import type { Row } from '../kit/database.ts'
import { recordsOf } from '../kit/records.ts'
import { refuse } from '../kit/refuse.ts'
import { settingsOf } from '../kit/settings.ts'
import { readStore } from '../kit/stores.ts'
import { dateTime } from '../kit/times.ts'
import type { Gains } from '../ledger/booking.ts'
import { nameOfKind } from '../ledger/kinds.ts'
import { methods } from './paymentMethods.ts'

declare module '../kit/records.ts' {
  interface Kinds {
    printer: CloudPrinter
  }
}

/** What a receipt says at once of a bill that doesn't stand. */
const states: Record<number, string> = { 2: '（支付失败）', 3: '（已撤单）', 4: '（付款待确认）' }

const centred = (text: string, BTPFont?: string): ReceiptLine => ({ f: 'appendText', c: text, Alignment: 1, BTPFont })
const plain = (text: string): ReceiptLine => ({ f: 'appendText', c: text })
const row = (...columns: string[]): ReceiptLine => ({ f: 'appendTextList', c: columns })
const rule = plain('-'.repeat(29))

/** A bill's receipt for each of the store's printers that the app drives itself. A store that has set up none prints where the device does. */
export function printable({ db, store }: Pick<Context, 'db' | 'store'>, bill: number): Printable {
  const printers = recordsOf(db, 'printer', store).length
    ? recordsOf(db, 'printer', store, { cp_status: 1, cp_shared: 'smblue' })
    : [{ cp_bluetooth_uuid: '' }]
  if (!printers.length) return {}
  const templet_content = receiptOf({ db, store }, bill)
  return { printTemplateData: printers.map((printer) => ({ brand: 'smblue', pageWidth: '58mm', print_params: { ...printer }, templet_content })) }
}

/** What was sold under a name of its own, what it cost beside the money, and what it gives once it is paid. */
interface Offers {
  gains?: Gains
  also?: { money?: number; points?: number }
  package?: { name: string }
  packages?: { name: string; sets: number; price: number; total: number }[]
}

export function receiptOf({ db, store }: Pick<Context, 'db' | 'store'>, id: number): ReceiptLine[] {
  const { sql } = db
  const bill = sql.get`SELECT bills.*, accounts.name cashier FROM bills LEFT JOIN accounts ON accounts.id = operator WHERE bills.id = ${id} AND store = ${store}`
    ?? refuse('单据不存在')
  const units = settingsOf(db, store, 'consume_base')
  const symbol = units.consume_base_moneySymbol
  const shop = readStore(db, store)
  const money = (hundredths: unknown) => `${symbol}${(Number(hundredths) / 100).toFixed(2)}`
  const rows = (pairs: [string, unknown, string?][]) => pairs.filter(([, value]) => value).map(([label, value, sign = '']) => row(label, sign + money(value)))

  const lines = sql.all`SELECT * FROM lines WHERE document = ${id} ORDER BY id`
  const credited = sql.all`SELECT name, specification_name, unit, type, amount, price, note, card_changes.remaining
    FROM card_changes JOIN cards ON cards.id = card WHERE bill = ${id} AND type < 4 ORDER BY card_changes.id`
  const { packages = [], package: offer, also = {}, gains }: Offers = JSON.parse(String(bill.data))
  const waiting = (gains?.cards ?? []).flatMap((card) => 'card' in card ? [] : [{ ...card, specification_name: card.specificationName, type: 1, price: card.price * 100, remaining: undefined }])
  const cards: Row[] = [...credited, ...waiting]
  const payments = new Map(sql.all`SELECT method, amount FROM payments WHERE document = ${id}`.map(({ method, amount }) => [method, amount]))
  const changes = sql.all`SELECT account, amount, balance FROM
    (SELECT account, sum(amount) amount, max(id) last FROM changes WHERE bill = ${id} AND member = ${bill.member} GROUP BY account) JOIN (SELECT id, balance FROM changes) ON id = last`
  const changed = (account: string) => changes.find((change) => change.account === account)

  const sold = [
    ...(offer ? [plain(offer.name)] : []),
    ...inRows(lines).flatMap((parts) => parts[0].package ? packageOf(parts) : goodsOf(parts[0])),
    ...packages.flatMap(({ name, sets, price, total }) => [plain(name), row(`  ${sets} × ${money(price * 100)}`, money(total * 100))]),
    ...cards.flatMap(({ name, specification_name, unit, type, amount, price, remaining, note }) => [
      plain([name, specification_name].filter(Boolean).join(' ')),
      row(`  ${Number(amount) > 0 ? '+' : ''}${amount}${unit === 'count' ? '次' : '分钟'}${type === 1 ? ` × ${money(price)}` : ''}`, remaining === undefined ? '' : `剩余${remaining}`),
      ...(note ? [plain(`  ${note}`)] : []),
    ]),
  ]
  const paid = [
    ...(bill.due ? [row('应付', money(bill.due))] : []),
    ...rows([
      ['商家优惠', bill.rule_discount, '-'],
      ['会员日优惠', bill.day_discount, '-'],
      ['优惠券', bill.coupon_discount, '-'],
      ['抹零', bill.rounding, '-'],
    ]),
    ...(bill.due ? [row('实付', money(bill.real))] : []),
    ...rows(methods.map(({ key, name }) => [name, payments.get(key)])),
    ...([[units.consume_base_balanceUnit, also.money], [units.consume_base_integralUnit, also.points]] as const)
      .flatMap(([unit, amount]) => amount ? [row(`另付${unit}`, String(amount))] : []),
    ...(bill.cash_returned ? rows([['现金实收', bill.cash_received], ['找零', bill.cash_returned]]) : []),
  ]
  const sections = [
    [centred(shop.name, 'middle'), centred(`${nameOfKind(bill.kind)}小票${states[Number(bill.state)] ?? ''}`)],
    [plain(`单号：${bill.code}`), plain(`时间：${dateTime(Number(bill.at))}`), plain(`收银员：${bill.cashier ?? ''}`)],
    sold,
    paid,
    [...(bill.member ? memberLines() : []), ...(bill.note ? [plain(`备注：${bill.note}`)] : [])],
    [
      ...(shop.contact_tel ? [centred(`电话：${shop.contact_tel}`)] : []),
      ...(shop.address ? [centred(shop.address)] : []),
      centred('谢谢惠顾，欢迎再次光临'),
    ],
  ]
  return sections.filter(({ length }) => length).flatMap((section, index) => index ? [rule, ...section] : section)

  function goodsOf({ name, specification_name, quantity, price, total, note }: Row) {
    return [
      plain([name, specification_name].filter(Boolean).join(' ')),
      row(`  ${figure(quantity)} × ${money(price)}`, money(total)),
      ...(note ? [plain(`  ${note}`)] : []),
    ]
  }

  /** The parts of a package stand below its name and price. */
  function packageOf(parts: SoldRow) {
    const [{ package_name, quantity, package_quantity, price }] = parts
    const total = parts.reduce((sum, part) => sum + Number(part.total), 0)
    return [
      plain(package_name),
      row(`  ${Number(quantity) / Number(package_quantity)} × ${money(price)}`, money(total)),
      ...parts.map((part) => plain(`  · ${[part.name, part.specification_name].filter(Boolean).join(' ')} × ${figure(part.quantity)}`)),
    ]
  }

  function memberLines() {
    const named = (['money', 'points'] as const).flatMap((account) => {
      const change = changed(account)
      const unit = account === 'money' ? units.consume_base_balanceUnit : units.consume_base_integralUnit
      return change ? [row(`${unit}变动`, `${Number(change.amount) > 0 ? '+' : ''}${figure(change.amount)}`), row(`${unit}余额`, figure(change.balance))] : []
    })
    return [plain(`会员：${bill.name}`), plain(`卡号：${hidden(String(bill.card))}`), ...named]
  }
}

/** A line, or the parts of a package. */
type SoldRow = [Row, ...Row[]]

/** The same package may have been sold twice: its parts begin anew with the first one. */
function inRows(lines: Row[]) {
  const rows: SoldRow[] = []
  for (const line of lines) {
    const last = rows.at(-1)
    const isPart = last && line.package && line.package === last[0].package
    if (isPart && (line.goods !== last[0].goods || line.specification !== last[0].specification)) last.push(line)
    else rows.push([line])
  }
  return rows
}

const figure = (hundredths: unknown) => String(Number(hundredths) / 100)

/** A receipt may be found by anybody. */
const hidden = (card: string) => card.length > 6 ? `${card.slice(0, 3)}****${card.slice(-3)}` : card
