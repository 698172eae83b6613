import type { PaymentResult } from './components.ts'
import type { Printable } from './invoice.ts'
import { change, editing, getAll, post, save, type Edited, type Id } from './operation.ts'

/** Uses of one goods or service to be added to a member's card. */
export interface CountLine {
  id?: Id
  /** 1 chosen by itself, 2 from a package. */
  recharge_type: Id
  member_id: Id
  package_id?: Id
  mrc_packageName?: string
  goods_id: Id
  mrc_goodsName: string
  /** 0 for goods without specifications. */
  spe_id: Id
  mrc_speName?: string
  mrc_count: number | string
  mrc_price: number | string
  mrc_totalPrice: number | string
  /** The period in which only so many uses are allowed; 1 for no limit. */
  mrc_limitTime: Id
  mrc_limitCount: number | string
  /** 1 for ever, 2 for a number of periods (rule one) of a kind (rule two), 3 until a moment (rule two). */
  mrc_expiryTimeType: Id
  mrc_timeRuleOne: number | string
  mrc_timeRuleTwo: number | string
}

export const getListData = getAll<{ mId: Id }, CountLine>('v3/add-count')
export const addShoppingCart = save<{ id?: Id; mId: Id; goodsData: CountLine[] }, number>('v3/add-count/')
export const delList = change<{ type: Id; id: Id }>('v3/add-count/allput')
export const putnumber = change<{ shoppingCartProductInfo: CountLine | Edited<CountLine> }>('v3/add-count/putnumber', editing)
export const addinvoice = post<PaymentResult, Printable>('v3/add-count/addinvoice')
