import { call } from '#blocks/call.ts'
import { image } from '#store/upload.ts'

const LONGEST_SIDE = 1920

/** Sends a picture to the server and says how it went; gives the stored picture. */
export async function uploadPicture(file: File) {
  const reply = await call(image({ file: await shrink(file) }), { done: '上传图片成功', refused: '上传图片失败，上传列表清空，请重新上传' })
  return reply?.data
}

/** A phone's photo has far more dots than any page shows. Other kinds may be drawings with see-through parts: they stay. */
async function shrink(file: File) {
  if (file.type !== 'image/jpeg') return file
  const photo = new Image()
  photo.src = URL.createObjectURL(file)
  try {
    await photo.decode()
    const scale = LONGEST_SIDE / Math.max(photo.naturalWidth, photo.naturalHeight)
    if (scale >= 1) return file
    const canvas = document.createElement('canvas')
    canvas.width = Math.round(photo.naturalWidth * scale)
    canvas.height = Math.round(photo.naturalHeight * scale)
    canvas.getContext('2d')!.drawImage(photo, 0, 0, canvas.width, canvas.height)
    const smaller = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', 0.85))
    return smaller && smaller.size < file.size ? new File([smaller], file.name, { type: smaller.type }) : file
  } catch {
    return file
  } finally {
    URL.revokeObjectURL(photo.src)
  }
}
