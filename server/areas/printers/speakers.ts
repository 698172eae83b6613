/*
 * Serves the loudspeakers of each store as plain records, with dots in place of app key and
 * secret. Saving goes through `secrets.typed` first, which drops a key that came back as dots, so
 * the dots are not saved over it.
 */
import * as speaker from '#store/speaker.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import { keptSecret } from './secrets.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    speaker: speaker.Speaker
  }
}

const secrets = keptSecret({ psc_app_key: 'appKey', psc_app_secret: 'appSecret' })

const speakers = servePlain({
  kind: 'speaker',
  list: speaker.getData, read: speaker.getItem, remove: speaker.delData,
  ownByStore: true,
  filters: { nameParams: ['psc_name'], status: 'psc_status' },
  blank: { psc_model: 'feiyu', psc_status: '1' },
  needs: { psc_name: '音箱名称不能为空', psc_app_key: 'appKey不能为空', psc_app_secret: 'appSecret不能为空', psc_device_code: '设备码不能为空' },
  show: secrets.hidden,
})

serve(speaker.setData, (sent, context) => speakers.save(secrets.typed(sent), context))
