import * as components from '#store/components.ts'
import { reply, serve } from '../../http/serve.ts'
import type { Database } from '../../kit/database.ts'
import { text } from '../../kit/input.ts'
import { picture, pictureAddress } from '../../kit/pictures.ts'
import { recordsOf } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'

// The platform knows many goods by their bar codes. This server has a few of them, so that one can see how that is used.

declare module '../../kit/records.ts' {
  interface Kinds {
    libraryGoods: { name: string; note: string; code: string; cover: number; details: number[] }
  }
}

serve(components.getGoodsInfo, ({ barCode }, { db }) => {
  const [found] = recordsOf(db, 'libraryGoods', 0, { code: text(barCode, 50) || refuse('请输入条码') })
  const addressOf = (id: number) => pictureAddress(picture(db, id)!.path)
  return found ? {
    bar_code: found.code, product_name: found.name, product_note: found.note,
    product_cover_image: addressOf(found.cover), product_loop_image: found.details.map(addressOf),
  } : reply(400, '商品库中没有该条码')
})

/** The library's picture at an address. Nothing is fetched from an address that somebody sends. */
export function libraryPicture(db: Database, address: unknown) {
  const pictures = recordsOf(db, 'libraryGoods').flatMap(({ cover, details }) => [cover, ...details])
  return pictures.find((id) => pictureAddress(picture(db, id)!.path) === text(address)) ?? refuse('图片不在商品库中')
}
