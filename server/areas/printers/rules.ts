import * as cloudprinter from '#store/cloudprinter.ts'
import { serve } from '../../http/serve.ts'
import { recordsOf } from '../../kit/records.ts'

serve(cloudprinter.getDataList, (_, { db, store }) =>
  recordsOf(db, 'printer', store, { cp_property: 'cloud', cp_status: 1 }).map(({ id, cp_name }) => ({ id, cp_name, ps_name: cp_name })))
