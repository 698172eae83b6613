import * as erpDepot from '#store/erpDepot.ts'
import { servePlain } from '../../http/plainRecords.ts'

servePlain({ kind: 'depot', ownByStore: true, all: erpDepot.getAllData, on: ['ed_status', '1'] })
