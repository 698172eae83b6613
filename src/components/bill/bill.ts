/*
 * Works out from a bill how much was paid in which way, and from its lines what was sold. Payments
 * are looked up through channels: a local one names a field of the bill, the others have a key in
 * a JSON text that the bill carries. Lines are first grouped by package and then priced as one
 * item, so their order matters.
 */
import { formatAmount } from '#shared/amount.ts'
import { paymentMethods } from '#shared/paymentMethods.ts'
import { readRecord } from '#base/storage.ts'
import { goodsName } from '#blocks/goods.ts'
import { storeUnits } from '#blocks/units.ts'
import type { Bill, SoldLine } from '#store/invoice.ts'
import type { PaymentChannel } from '#store/jwt.ts'

/** The ways to pay, in the words that the store uses for stored value and points. */
export function waysToPay() {
  const { balance, points } = storeUnits()
  return paymentMethods.map((method) => ({ ...method, label: method.listName.replace('储值', balance).replace('积分', points) }))
}

const usualChannels = () => waysToPay().map(({ label, field }): PaymentChannel => ({ name: label, channel: 'local', field }))

/** In which ways a bill was paid, and how much in each. When asked for, the ways that the store has opened are told even where they took nothing. */
export function paymentsOf(bill: Bill, { allOpen = false } = {}) {
  const open = readRecord('app_store_local')?.openPayment ?? []
  // The first list sets the order and wins on duplicates: a local channel of the second is dropped
  // when the first has its field. Other channels of the second list are always added.
  const [first, others] = allOpen ? [open, usualChannels()] : [usualChannels(), open]
  const channels = [...first, ...others.filter(({ channel, field }) => channel !== 'local' || !first.some((known) => known.field === field))]
  // The check with includes() compares identity, so the channels from `open` must get here as the
  // same objects, not as copies.
  return channels
    .map((channel) => ({ name: channel.name, amount: amountThrough(channel, bill), told: allOpen && open.includes(channel) }))
    .filter(({ amount, told }) => told || amount !== 0)
}

function amountThrough({ channel, field, key }: PaymentChannel, bill: Bill) {
  if (channel === 'local') return formatAmount(bill[field as keyof Bill])
  return formatAmount(entries(channel === 'extend' ? bill.extend_pay : bill.qv_pay).find((entry) => entry?.key === key)?.value)
}

function entries(list: string | undefined): { key: string; value: unknown }[] {
  try {
    // flat() lets a single object pass as a list of one. A JSON null becomes [null], which is why
    // the lookup reads entry?.key.
    return [JSON.parse(list || '[]')].flat()
  } catch {
    return []
  }
}

/** What was sold at one price: goods, or a package with the lines of what it holds. */
export function soldItems(lines: SoldLine[]) {
  const items: SoldLine[][] = []
  for (const line of lines) {
    // Only the item right before is compared, so lines of one package must stand next to each
    // other to be joined.
    const before = items.at(-1)
    if (line.cid_packageName && line.cid_packageName === before?.[0]!.cid_packageName) before.push(line)
    else items.push([line])
  }
  return items.map(priced)
}

const nameOf = ({ cid_goo_name, cid_specificationName }: SoldLine) => goodsName(cid_goo_name, cid_specificationName)

function priced(lines: SoldLine[]) {
  const first = lines[0]!
  const isPackage = Number(first.cid_packageId) > 0
  // Lines count pieces: 4 pieces at 2 to a package make 2 packages. A package number of 0 or none
  // counts as 1, which avoids dividing by zero.
  const number = Number(first.cid_consumeNumber) / (isPackage && Number(first.cid_package_number) || 1)
  const listPrice = isPackage ? first.cid_packagePrice : first.cid_goo_price
  const atPrice = formatAmount(number * Number(first.cid_sellingPrice))
  // The cost is summed over all lines, while the prices are read from the first line alone.
  const cost = formatAmount(lines.reduce((sum, line) => sum + Number(line.cid_cost_price ?? 0) * Number(line.cid_consumeNumber), 0))
  return {
    name: isPackage ? `[套]${first.cid_packageName || nameOf(first)}` : nameOf(first),
    notes: isPackage
      ? lines.map((line) => [nameOf(line), line.cid_goo_code, `×${line.cid_consumeNumber}`].filter(Boolean).join(' '))
      : [first.cid_goo_code ?? ''].filter(Boolean),
    number,
    listPrice,
    price: first.cid_sellingPrice,
    unitCost: isPackage ? formatAmount(cost / number) : first.cid_cost_price,
    cost,
    subtotal: isPackage ? atPrice : first.cid_totalPrice,
    saved: formatAmount(formatAmount(number * Number(listPrice)) - atPrice),
  }
}
