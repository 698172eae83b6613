import { readRecord } from '#base/storage.ts'

/** The address of a stored picture; undefined when there is none. */
export function imageUrl(image: { path?: string } | null | undefined) {
  return image?.path ? (readRecord('app_system_local')?.attach_url ?? '') + image.path : undefined
}
