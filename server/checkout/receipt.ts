/*
 * Turns a stored bill into the lines that the store's printers put on paper. The printers are
 * chosen first, then the bill is loaded, the template for its kind is looked up, and the parts
 * gathered from the tables are arranged by that template. Those parts come from the bill's row,
 * its lines, payments and changes, and the JSON kept in its data column. Table amounts are
 * hundredths, while the money in that JSON is in whole units, so it is multiplied by 100 before it
 * is formatted.
 */
import { barCodeOf } from '#shared/code128.ts'
import { centred, copiesOf, fieldsOf, inUnits, lists, plain, receiptBy, row, textsOf, type Parts, type PrintFields } from '#shared/receipt.ts'
import type { CloudPrinter, PrintTemplate } from '#store/cloudprinter.ts'
import type { Printable } from '#store/invoice.ts'
import type { Context } from '../http/serve.ts'
import type { Row } from '../kit/database.ts'
import { findRecord, recordsOf } from '../kit/records.ts'
import { refuse } from '../kit/refuse.ts'
import { settingsOf } from '../kit/settings.ts'
import { readStore } from '../kit/stores.ts'
import { dateTime } from '../kit/times.ts'
import type { Gains } from '../ledger/booking.ts'
import { nameOfKind } from '../ledger/kinds.ts'
import { methods } from './paymentMethods.ts'

/**
 * Merges two record kinds into the interface of the records module, so that recordsOf accepts
 * their names and returns the right types. It adds nothing at run time.
 */
declare module '../kit/records.ts' {
  interface Kinds {
    printer: CloudPrinter
    printTemplate: PrintTemplate
  }
}

/** What a receipt says at once of a bill that doesn't stand. */
const states: Record<number, string> = { 2: '（支付失败）', 3: '（已撤单）', 4: '（付款待确认）' }

/** What the store has set for a kind of bill, if anything. */
export const templateOf = ({ db, store }: Pick<Context, 'db' | 'store'>, kind: string) => recordsOf(db, 'printTemplate', store, { pct_model: kind })[0]

/** A bill's receipt for each of the store's printers that the app drives itself. A store that has set up none prints where the device does. */
export function printable({ db, store }: Pick<Context, 'db' | 'store'>, bill: number): Printable {
  // The first query counts printers in whatever state. With none on record the list gets one entry
  // of its own, so one receipt still goes out; with some on record but none that matches both
  // conditions, the list stays empty.
  const printers = recordsOf(db, 'printer', store).length
    ? recordsOf(db, 'printer', store, { cp_status: 1, cp_shared: 'smblue' })
    : [{ cp_bluetooth_uuid: '' }]
  // Callers must cope with an object that has no printTemplateData. The receipt is built after
  // this check, once for all the printers.
  if (!printers.length) return {}
  const receipt = receiptOf({ db, store }, bill)
  return { printTemplateData: printers.map(({ cp_bluetooth_uuid }) => ({ brand: 'smblue', print_params: { cp_bluetooth_uuid }, ...receipt })) }
}

/** What was sold under a name of its own, what it cost beside the money, and what it gives once it is paid. */
interface Offers {
  gains?: Gains
  also?: { money?: number; points?: number }
  freight?: number
  package?: { name: string }
  packages?: { name: string; sets: number; price: number; total: number }[]
}

/** As its kind's template wants it, in as many copies. */
export function receiptOf(desk: Pick<Context, 'db' | 'store'>, id: number) {
  const { sql } = desk.db
  // The left join keeps a bill whose operator has no account; its cashier is then left blank. A
  // bill of another store counts as not existing.
  const bill = sql.get`SELECT bills.*, accounts.name cashier FROM bills LEFT JOIN accounts ON accounts.id = operator WHERE bills.id = ${id} AND store = ${desk.store}`
    ?? refuse('单据不存在')
  // Adding and deducting points share one template.
  const kind = bill.kind === 'addPoints' ? 'deductPoint' : String(bill.kind)
  // A kind without a template still prints: one copy, with no page width set.
  const { pct_content, pct_page_width: pageWidth = '', pct_quantity = 1 } = templateOf(desk, kind) ?? {}
  const state = states[Number(bill.state)]
  // A state that the table above doesn't name adds no heading, so the receipt starts with the
  // template's first field.
  const receipt = [...(state ? [centred(state)] : []), ...receiptBy(fieldsOf(kind, pct_content as PrintFields, unitsOf(desk)), partsOf(bill, desk), pageWidth)]
  return { pageWidth, templet_content: copiesOf(receipt, Number(pct_quantity)) }
}

function unitsOf({ db, store }: Pick<Context, 'db' | 'store'>) {
  const { consume_base_moneySymbol: symbol, consume_base_balanceUnit: balance, consume_base_integralUnit: points } = settingsOf(db, store, 'consume_base')
  return { symbol: String(symbol), balance: String(balance), points: String(points) }
}

/** What a bill has to say, by the fields of the templates. */
function partsOf(bill: Row, { db, store }: Pick<Context, 'db' | 'store'>): Parts {
  const { sql } = db
  const { id, member } = bill
  const units = unitsOf({ db, store })
  const money = (hundredths: unknown) => `${units.symbol}${(Number(hundredths) / 100).toFixed(2)}`
  // Drops pairs whose value is zero, null or missing, so no line says 0.00. The sign goes before
  // the symbol: 1000 with '-' becomes -¥10.00.
  const rows = (pairs: [string, unknown, string?][]) => pairs.filter(([, value]) => value).map(([label, value, sign = '']) => row(label, sign + money(value)))
  const { packages = [], package: offer, also = {}, freight = 0, gains }: Offers = JSON.parse(String(bill.data))

  // The lines of a package are grouped before they are laid out, which relies on their order by
  // id. A package from the bill's JSON with 2 sets at 12.5 and a total of 25 reads "2 × ¥12.50"
  // and "¥25.00".
  const sold = [
    ...(offer ? [plain(offer.name)] : []),
    ...inRows(sql.all`SELECT * FROM lines WHERE document = ${id} ORDER BY id`).flatMap((parts) => parts[0].package ? packageOf(parts) : goodsOf(parts[0])),
    ...packages.flatMap(({ name, sets, price, total }) => [plain(name), row(`  ${sets} × ${money(price * 100)}`, money(total * 100))]),
    ...cards().flatMap(({ name, specification_name, unit, type, amount, price, remaining, note }) => [
      plain([name, specification_name].filter(Boolean).join(' ')),
      row(`  ${Number(amount) > 0 ? '+' : ''}${amount}${unit === 'count' ? '次' : '分钟'}${type === 1 ? ` × ${money(price)}` : ''}`, remaining === undefined ? '' : `剩余${remaining}`),
      ...(note ? [plain(`  ${note}`)] : []),
    ]),
  ]
  // The bill itself and those of the same member, no earlier, that name it as their purchase. It
  // is a JSON array because one bound parameter can't hold a list; json_each unpacks it in the
  // queries below.
  const withIt = JSON.stringify([id, ...sql.all`SELECT id FROM bills WHERE member = ${member} AND at >= ${bill.at} AND data ->> 'purchase' = ${id}`.map((own) => own.id)])
  // Entries made by a cancellation are left out, so a receipt printed afterwards still tells what
  // the bill gave. Without any changes both sums are null, which figure prints as 0 and rows
  // leaves out.
  const given = sql.get`SELECT sum(iif(account = 'money' AND gift, amount, 0)) money, sum(iif(account = 'points', amount, 0)) points
    FROM changes WHERE bill = ${id} AND source <> '撤单'`!

  return {
    ...textsOf(readStore(db, store)),
    cashier: String(bill.cashier ?? ''),
    billcode: String(bill.code),
    date: dateTime(Number(bill.at)),
    reward: bill.staff ? findRecord(db, 'staff', bill.staff)?.pru_name : '',
    ...Object.fromEntries(lists.map((field) => [field, sold])),
    rechargeMoneyDetail: [
      ...rows([['充值金额', bill.due], ['赠送金额', given.money]]),
      ...(given.points ? [row(`赠送${units.points}`, figure(given.points))] : []),
      ...sold,
    ],
    deductMoneyData: figure(bill.real),
    deductPointData: `${Number(given.points) > 0 ? '+' : ''}${figure(given.points)}`,
    payType: inUnits(nameOfKind(bill.kind), units),
    handlepay: bill.due ? money(bill.due) : '',
    realpay: bill.due ? money(bill.real) : '',
    paydetail: paid(),
    memberName: String(bill.name),
    memberNumber: String(bill.card),
    memberMoneyCount: balanceOf('money'),
    memberPointsCount: balanceOf('points'),
    memberNumberCount: usesLeft(),
    noMember: member ? '' : '非会员',
    note: String(bill.note),
    brcode: barCodeOf(String(bill.code)),
  }

  /** Uses and minutes that it gave or took, and what it gives once it is paid. */
  function cards(): Row[] {
    // These rows carry what remained after the change, so a later use of the card doesn't alter
    // the receipt.
    const credited = sql.all`SELECT name, specification_name, unit, type, amount, price, note, card_changes.remaining
      FROM card_changes JOIN cards ON cards.id = card WHERE bill = ${id} AND type < 4 ORDER BY card_changes.id`
    // Gains that refer to an existing card are skipped. The others are shaped like table rows: the
    // price goes to hundredths, type 1 makes it appear, and the missing remainder leaves the right
    // side blank.
    const waiting = (gains?.cards ?? []).flatMap((card) => 'card' in card ? [] : [{ ...card, specification_name: card.specificationName, type: 1, price: card.price * 100, remaining: undefined }])
    return [...credited, ...waiting as Row[]]
  }

  function paid() {
    const payments = new Map(sql.all`SELECT method, amount FROM payments WHERE document = ${id}`.map(({ method, amount }) => [method, amount]))
    // Payments follow the order of the methods list, not the order in which they were made. Cash
    // received and change appear together, and only if change was given: 80 paid with a note of
    // 100 shows 100 and 20.
    return [
      ...rows([
        ['含运费', Number(freight) * 100],
        ['商家优惠', bill.rule_discount, '-'],
        ['会员日优惠', bill.day_discount, '-'],
        ['优惠券', bill.coupon_discount, '-'],
        ['抹零', bill.rounding, '-'],
      ]),
      ...rows(methods.map(({ key, name }) => [inUnits(name, units), payments.get(key)])),
      ...([[units.balance, also.money], [units.points, also.points]] as const)
        .flatMap(([unit, amount]) => amount ? [row(`另付${unit}`, String(amount))] : []),
      ...(bill.cash_returned ? rows([['现金实收', bill.cash_received], ['找零', bill.cash_returned]]) : []),
    ]
  }

  /** As it was after this bill and what it set off, such as the gifts of a level, also when the receipt is printed later. */
  function balanceOf(account: 'money' | 'points') {
    // Takes the newest change among this bill's group and the bills before it. If bill 8 names
    // bill 7 as its purchase and 9 is unrelated, a late print of 7 counts 8 and passes over 9.
    const last = sql.get`SELECT balance FROM changes WHERE member = ${member} AND account = ${account}
      AND (bill IN (SELECT value FROM json_each(${withIt})) OR (bill < ${id} AND at <= ${bill.at}))
      ORDER BY at DESC, id DESC LIMIT 1`
    // Without any change so far the field stays undefined instead of showing 0.
    return last && figure(last.balance)
  }

  function usesLeft() {
    // SQLite takes the bare remaining column from the row that holds the max, so each card counts
    // with its latest change. If card 3 went from 9 to 8 and card 4 stands at 5, the sum is 13.
    // Cards that had ended by the time of the bill don't count.
    const { uses } = sql.get`SELECT sum(remaining) uses FROM (SELECT card_changes.remaining, max(card_changes.id) FROM card_changes JOIN cards ON cards.id = card
      WHERE member = ${member} AND unit = 'count' AND ends > ${bill.at} AND (bill IN (SELECT value FROM json_each(${withIt})) OR (bill < ${id} AND at <= ${bill.at})) GROUP BY card)`!
    return uses === null ? '' : String(uses)
  }

  function goodsOf({ name, specification_name, quantity, price, total, note }: Row) {
    return [
      plain([name, specification_name].filter(Boolean).join(' ')),
      row(`  ${figure(quantity)} × ${money(price)}`, money(total)),
      ...(note ? [plain(`  ${note}`)] : []),
    ]
  }

  /** The parts of a package stand below its name and price. */
  function packageOf(parts: SoldRow) {
    // Name and price are read from the first part. Its quantity divided by the quantity in one
    // package gives the number of packages: 400 / 200 is 2.
    const [{ package_name, quantity, package_quantity, price }] = parts
    const total = parts.reduce((sum, part) => sum + Number(part.total), 0)
    return [
      plain(package_name),
      row(`  ${Number(quantity) / Number(package_quantity)} × ${money(price)}`, money(total)),
      ...parts.map((part) => plain(`  · ${[part.name, part.specification_name].filter(Boolean).join(' ')} × ${figure(part.quantity)}`)),
    ]
  }
}

/** A line, or the parts of a package. */
type SoldRow = [Row, ...Row[]]

/** The same package may have been sold twice: its parts begin anew with the first one. */
function inRows(lines: Row[]) {
  // Expects the lines in the order of their ids. Parts A, B, A, B of one package become two rows,
  // since the second A equals the first part of the open row. A line without a package gets a row
  // of its own.
  const rows: SoldRow[] = []
  for (const line of lines) {
    const last = rows.at(-1)
    const isPart = last && line.package && line.package === last[0].package
    if (isPart && (line.goods !== last[0].goods || line.specification !== last[0].specification)) last.push(line)
    else rows.push([line])
  }
  return rows
}

/**
 * Without fixed decimals, unlike money: 150 becomes 1.5 and 300 becomes 3.
 */
const figure = (hundredths: unknown) => String(Number(hundredths) / 100)
