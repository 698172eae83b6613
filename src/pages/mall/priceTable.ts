import { malls, priceKinds, type MallGoods, type MallName, type PriceKind, type PricesOfSpecifications } from '#store/mall.ts'
import type { Id, Reply } from '#store/operation.ts'

/** The price of a level for a specification. */
export type Price = PricesOfSpecifications['columnDefData'][number] & {
  /** The id under which it is stored, where the server gives one. */
  entry?: Id
}

export interface PriceTable extends PricesOfSpecifications {
  columnDefData: Price[]
}

/** Reads the prices of one kind. Goods without specifications are one row, with the id 0. */
export async function readPrices(mall: MallName, kind: PriceKind, { goods_id, goods }: MallGoods): Promise<Reply<PriceTable>> {
  const { getList, getLevelList } = malls[mall].prices[kind]
  if (Number(goods?.goo_size) === 1) {
    const reply = await getList({ goods_id })
    const found: Partial<PriceTable> = reply.data
    return { ...reply, data: { list: [], level: [], columnDefData: [], ...found } }
  }
  const reply = await getLevelList({ goods_id })
  const levels = reply.data ?? []
  const { entry, price } = priceKinds[kind]
  return {
    ...reply,
    data: {
      list: [{ spe_id: 0, spe: '' }],
      level: levels,
      columnDefData: levels.map(({ id, mcl_level_name, goo_price, [entry]: own }) =>
        ({ spe_id: 0, id, mcl_level_name, sl_sellingPrice: goo_price, value: own?.[price], entry: own?.id })),
    },
  }
}
