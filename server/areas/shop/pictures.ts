/*
 * Accepts an uploaded picture after checking its presence, size and format.
 */
import * as upload from '#store/upload.ts'
import { serve, type Upload } from '../../http/serve.ts'
import { addPicture, pictureKind } from '../../kit/pictures.ts'
import { refuse } from '../../kit/refuse.ts'

const largest = 5 * 2 ** 20

serve(upload.image, (form, { db }) => {
  const { file } = form as unknown as { file?: Partial<Upload> }
  if (!(file?.bytes instanceof Uint8Array)) refuse('请选择要上传的图片')
  if (file.bytes.length > largest) refuse('图片不能超过5MB')
  // The format is told from the bytes themselves, and a name or type sent along plays no part.
  const kind = pictureKind(file.bytes) ?? refuse('只能上传 PNG、JPEG、GIF 或 WebP 图片')
  return addPicture(db, kind, file.bytes)
})
