/*
 * Gives each demo store two speakers with the same model and keys, one with status 1 and one with
 * status 0.
 */
import type { Demo } from '../demo.ts'

export const speakers: Demo = {
  open({ ownTo, stores }) {
    for (const store of stores) {
      const speaker = { psc_model: 'feiyu', psc_app_key: 'demo-key', psc_app_secret: 'demo-secret' }
      ownTo(store, 'speaker', { ...speaker, psc_name: '前台音箱', psc_device_code: 'FY20260001', psc_status: '1' })
      ownTo(store, 'speaker', { ...speaker, psc_name: '二楼茶室音箱', psc_device_code: 'FY20260002', psc_status: '0' })
    }
  },
}
