import { change, get, save, view, type Id, type Paged } from './operation.ts'

export interface FixedAmount {
  id: Id
  /** Where it is offered: 1 points, 2 quick consumption, 3 recharge, 4 stored-value deduction; none for payment codes. */
  fm_type?: Id
  fm_order: number | string
  fm_parameter: number | string
}

export const getListData = get<{ type?: Id; page: number; pSize: number }, Paged<FixedAmount>>('v3/fixed-money')
export const getItemData = view<FixedAmount>('v3/fixed-money/view')
export const addData = save<Partial<FixedAmount>>('v3/fixed-money/')
export const delData = change<Id[] | { id: Id }>('v3/fixed-money/alldel')
