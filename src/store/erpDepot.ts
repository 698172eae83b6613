import { editing, get, getAll, post, remove, removeOne, save, view, type Edited, type Id, type Paged } from './operation.ts'

export interface Depot {
  id: Id
  ed_code: string
  ed_name: string
  ed_place: string
  ed_note?: string
  /** User ids, read as text joined by ",", sent as a list. */
  ed_bind_user?: string | Id[]
  /** 1 open, 2 closed. */
  ed_status: number | string
  /** What lies there, in a few words. */
  ed_contents?: string
}

export interface TransferDraftLine {
  id: Id
  eb_goodsName: string
  eb_specificationName?: string
  eb_goods_code: string
  eb_goodsPrice: number | string
  out_depot_number: number | string
  depot_id?: Id
  depot_number?: number | string
  eb_returnNumber?: number | string
  eb_goodsCashAmount?: number | string
  eb_goodsNote?: string
}

export interface TransferLine {
  id: Id
  dtd_goods_name: string
  dtd_spe_name?: string
  dtd_goods_code: string
  dtd_goods_price: number | string
  dtd_turn_number: number | string
  dtd_total_price: number | string
  dtd_goods_note?: string
  dtd_in_depot: Id
  inDepot?: Depot
  /** The stock there before the move. */
  dtd_in_depot_number: number | string
  dtd_out_depot: Id
  outDepot?: Depot
  dtd_out_depot_number: number | string
  created_at: number
}

export const getListData = get<{ text?: string; page?: number; pSize?: number }, Paged<Depot>>('v3/erp-depot')
export const setData = save<Partial<Depot>>('v3/erp-depot/')
export const getItemData = view<Depot>('v3/erp-depot/view')
export const delAll = removeOne('v3/erp-depot/alldel')
export const getUserAllData = getAll<void, { id: Id; username: string }>('v3/user/lists')
/** Adds goods by bar code, one or as many more, or as picked, and replies with the number of new lines; or changes a line. */
export const setTurnBuffer = post<{ in_store_id: Id } & ({ goodsCode?: string; goodsData?: object[]; more?: number; depot_id?: Id } | Edited<TransferDraftLine>), number>('v3/erp-depot/add-buffer', { extras: [...editing.extras, 'depot_id'] })
export const getBufferListData = getAll<{ depotId: Id }, TransferDraftLine>('v3/erp-depot/buffer-data')
export const setTurnData = post<{ dtd_out_depot: Id; detailData: TransferDraftLine[] }>('v3/erp-depot/set-turn')
/** Empties the draft: what is to leave this depot. */
export const cleanBufferData = post<{ depotId: Id }>('v3/erp-depot/clean-buffer', { extras: ['depotId'] })
export const delBuffer = remove('v3/erp-depot/del-buffer')
export const getTurnListData = get<{ depotId: Id; text?: string; inModel?: Id; startTime?: Id; endTime?: Id; pageIndex?: number; pSize?: number }, Paged<TransferLine>>('v3/erp-depot/turn-list')
/** The stock of a draft line's goods in a depot; without `id` where the depot holds none. */
export const getDepotGoodsStock = get<{ depotId: Id; bufferId: Id }, { id?: Id; edn_number?: number | string } | null>('v3/erp-depot/get-stock')
export const getAllData = getAll<void, Depot>('v3/erp-depot/lists')
