import { notify } from '#base/notify.ts'
import { settings } from '#base/settings.ts'
import { readRecord, writeRecord } from '#base/storage.ts'
import { device } from '#device/index.ts'
import { getCloudUrl } from '#store/jwt.ts'

const DAY = 86_400

/** Lets the device install a newer build of the app. Whoever asked for the check is also told when there is none. */
export async function checkForUpdate({ asked = false } = {}) {
  try {
    const { code, message, data } = await getCloudUrl({ AppId: settings.appId })
    if (message !== 'OK' || !data?.xml_url) {
      if (!asked) return
      if (code === 200) notify.ok('已是最新版本', '', { timeout: 2000, position: 'top' })
      else notify.fail(message || '更新检测失败')
    } else if (device.native) {
      // The updater shows its own dialogs.
      device.update(data.xml_url).then(console.info, (error) => {
        console.warn(error)
        if (asked) notify.fail('更新失败', error instanceof Error ? error.message : String(error))
      })
    } else if (asked) {
      notify.ok('网页版无需安装更新', '刷新页面即是最新版本', { timeout: 2000, position: 'top' })
    }
  } catch (error) {
    notify.fail((error as Error).message || '更新检测失败')
  }
}

/** Checks at most once a day. A clock that was ahead then must not put it off for years. */
export function checkForUpdateDaily() {
  const now = Math.floor(Date.now() / 1000)
  const last = Number(readRecord('app_last_cloud_time'))
  if (last > 0 && Math.abs(now - last) <= DAY) return
  writeRecord('app_last_cloud_time', now)
  checkForUpdate()
}
