import { call } from '#blocks/call.ts'
import { goodsName, pickedGoods } from '#blocks/goods.ts'
import { getListData } from '#store/components.ts'

/** What the goods with a code are called in a document whose lines don't say their codes. */
export async function nameOfCode(code: string) {
  const found = await call(getListData({ type: [1], text: code, page: 1, pageSize: 10 }))
  const goods = found?.data.list?.flatMap(pickedGoods).find(({ goo_code }) => goo_code === code)
  return goods && goodsName(goods.goo_name, goods.specificationName)
}
