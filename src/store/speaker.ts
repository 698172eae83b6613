import { get, post, removeAll, save, view, type Id, type Paged } from './operation.ts'

export interface Speaker {
  id: Id
  psc_name: string
  psc_model: string
  psc_app_key: string
  psc_app_secret: string
  psc_device_code: string
  psc_status: number | string
  /** The maker's account, which the server keeps. */
  psc_feiyu_user_id?: string
  psc_feiyu_token?: string
  created_at: number
}

export const getData = get<{ status?: Id; nameParams?: string; pageIndex?: number; pSize?: number }, Paged<Speaker>>('speaker/v1/config')
export const getItem = view<Speaker>('speaker/v1/config/view')
export const setData = save<Partial<Speaker>>('speaker/v1/config/')
export const delData = removeAll('speaker/v1/config/alldel')
export const bindAndUntie = post('speaker/v1/config/bind-untie')
