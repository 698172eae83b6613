/*
 * Reads and writes the store's own record and its named settings. The record goes through getData
 * and setData; settings travel as flat records of text, with separate requests for the general and
 * the ERP ones.
 */
import { ask, change, get, save, type Fields, type Id } from './operation.ts'
import type { Picture } from './upload.ts'

export interface Store {
  id: Id
  name: string
  contact_people?: string
  contact_tel?: string
  contact_moblie?: string
  lng?: number | string
  lat?: number | string
  province?: string
  province_code?: string
  city?: string
  city_code?: string
  district?: string
  district_code?: string
  /** The district last picked on the map. */
  adcode?: string
  address?: string
  logo?: Id
  /**
   * The picture that belongs to the id in logo, as loopImage belongs to the ids in loop_image.
   * Changing one of a pair leaves the other as it was.
   */
  logoData?: Picture
  loop_image?: Id[]
  loopImage?: Picture[]
  description?: string
  urlsrc?: string
  trade_id?: Id
}

/** Settings by their full names, as text. */
export type Settings = Record<string, string>

export const getData = get<void, Store | undefined>('v3/settings')
export const setData = save<Partial<Store>>('v3/settings/')
export const addPrefix = change('v3/settings/addprefix')
export const getPrefixData = get<void>('v3/settings/prefix')
export const addSet = change<Fields>('v3/settings/addset')
/**
 * Values are text, and '0' is truthy in a condition: compare with '1' or convert first.
 */
export const getConsumeSet = ask<{ name: string }, Settings>('v3/settings/consumeset')
export const getIndexCount = ask('v3/settings/count')
export const getErpSet = get<{ name: 'erp' }, Settings>('v3/settings/get-erp-set')
export const addErpSet = change<Fields>('v3/settings/add-erp-set')
export const getParams = get<{ name: string; group: string }, Settings>('v3/settings/get-params')
