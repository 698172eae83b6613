import { form, type Id } from './operation.ts'

/** An uploaded image; its path is relative to the platform's address for attachments. */
export interface Picture {
  id: Id
  path: string
}

export const image = form<{ file: Blob } | FormData, Picture>('/v3/file/images')
