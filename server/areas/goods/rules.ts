import * as components from '#store/components.ts'
import * as goodsManage from '#store/goodsManage.ts'
import { text, whole } from '../../kit/input.ts'
import { refuse } from '../../kit/refuse.ts'
import { reply, serve } from '../../http/serve.ts'
import { ofType, pageOfGoods, withText } from './goods.ts'

// The pickers offer what is on sale.
serve(components.getListData, (query, context) => pageOfGoods(query, { text: withText, type: 'kind' }, context))
serve(components.getGoodsMobileData, (query, context) => pageOfGoods(query, { text: withText, type: 'kind', goodsTypeId: ofType }, context))

serve(goodsManage.getListData, (query, context) =>
  pageOfGoods(query, { text: withText, goodsTypeId: ofType, goodsOrService: 'kind', type: 'status' }, context, whole(query.type) || 1))

// The shared library of goods is the platform's own; none of it belongs to this server.
serve(components.getGoodsInfo, ({ barCode }) => text(barCode) ? reply(400, '商品库中没有该条码') : refuse('请输入条码'))
