import { get, getAll, remove, save, view, type Id, type Paged } from './operation.ts'

/** Gives a discount and points to some customers in one kind of business. */
export interface PointsRule {
  id: Id
  ic_sort: number | string
  ic_name: string
  ic_scenes_type: string
  ic_scenes_name: string
  /** all, guest, member, or level_ with the id of a member level. */
  ic_level: string
  ic_level_id: Id
  ic_level_name: string
  /** The percentage that the customer pays. */
  ic_discount_ratio: number | string
  /** The points for each unit of money paid. */
  ic_integral_ratio: number | string
  ic_birthday_sign: string
  ic_birthday_type: string
  /** 1 on, 0 off. */
  ic_status: Id
}

export interface Scene {
  value: string
  lable: string
}

export const getData = get<{ text?: string; pageIndex: number; pSize: number }, Paged<PointsRule>>('v3/integral-set')
export const getItem = view<PointsRule>('v3/integral-set/view')
export const setData = save<Partial<PointsRule>>('v3/integral-set/')
export const delData = remove('v3/integral-set/delete')
export const getScene = getAll<void, Scene>('v3/integral-set/scene')
