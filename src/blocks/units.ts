import { formatAmount } from '#shared/amount.ts'
import { readRecord } from '#base/storage.ts'

/** The money symbol and the words that the store uses for money, stored value and points. */
export function storeUnits() {
  const config = readRecord('app_store_local')?.storeBaseConfig
  return {
    symbol: config?.consume_base_moneySymbol || '¥',
    money: config?.consume_base_moneyUnit || '元',
    balance: config?.consume_base_balanceUnit || '储值',
    points: config?.consume_base_integralUnit || '积分',
  }
}

/** An amount as it is shown: the store's money symbol and the shortest form, ¥12.5. */
export function showMoney(amount: unknown) {
  return storeUnits().symbol + formatAmount(amount)
}
