/*
 * Serves the cloud printers of each store, with dots for their two keys whenever a record is
 * shown. Saving is registered by hand, since the keys must pass `secrets.typed` before the record
 * reaches `printers.save`.
 */
import * as cloudprinter from '#store/cloudprinter.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import { whole } from '../../kit/input.ts'
import { recordsOf } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { keptSecret } from './secrets.ts'

const secrets = keptSecret({ cp_msign: '终端密钥', cp_apikey: 'apiKey' })

const printers = servePlain({
  kind: 'printer',
  list: cloudprinter.getData, read: cloudprinter.getItem, remove: cloudprinter.delData,
  ownByStore: true,
  filters: { text: ['cp_name'] },
  blank: { cp_status: '1', cp_property: 'cloud', cp_shared: 'yilianyun' },
  needs: { cp_name: '打印机名称不能为空' },
  show: secrets.hidden,
})

serve(cloudprinter.setData, (sent, context) => printers.save(secrets.typed(sent) as cloudprinter.CloudPrinter, context))

serve(cloudprinter.getDataList, (_, { db, store }) =>
  recordsOf(db, 'printer', store, { cp_property: 'cloud', cp_status: 1 }).map(({ id, cp_name }) => ({ id, cp_name, ps_name: cp_name })))

// The printer is looked up in this context first, then the test ends in a refusal, so a page can't
// take it for sent.
serve(cloudprinter.sendTest, ({ printId }, context) => {
  printers.find(whole(printId), context)
  refuse('本地服务器不连接云打印机')
})
