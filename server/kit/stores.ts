/*
 * Reads a store from the JSON in its row and puts pictures in the place of their ids.
 */
import type { Store } from '#store/commonSettings.ts'
import type { Database } from './database.ts'
import { picture } from './pictures.ts'

/**
 * The id must exist, as a missing row throws.
 */
export function storedStore({ sql }: Database, id: number): Omit<Store, 'id'> {
  return JSON.parse(String(sql.get`SELECT data FROM stores WHERE id = ${id}`!.data))
}

/** A store as the pages show it. */
export function readStore(db: Database, id: number): Store {
  const data = storedStore(db, id)
  // An id without a picture yields an empty array, which flatMap drops.
  const loopImage = (data.loop_image ?? []).flatMap((image) => picture(db, image) ?? [])
  return { ...data, id, logoData: picture(db, data.logo), loopImage }
}
