/*
 * Reads and writes the fixed list and the self-checkout settings under v1/direr; the settings are
 * fetched without a query.
 */
import { ask, get, post, remove, save, view } from './operation.ts'

export const getList = get('v1/direr/fixed')
export const getItemData = view('v1/direr/fixed/view')
export const setData = save('v1/direr/fixed/')
export const delData = remove('v1/direr/fixed/delete')

export const getCheckoutSelf = get<void>('v1/direr/config/checkoutself')
export const quickSetData = post('v1/direr/config/selfhelppay')
export const getRecordList = ask('v1/direr/config/recordlist')
