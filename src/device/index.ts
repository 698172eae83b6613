import { browser } from './browser.ts'
import { containerDevice, type Plugins } from './container.ts'
import type { Device } from './device.ts'

declare global {
  // Set before the app starts: the plug-ins by a container, parts of the device by a journey.
  var devicePlugins: Plugins | undefined
  var testDevice: Partial<Device> | undefined
}

export const device: Device = globalThis.devicePlugins ? containerDevice(globalThis.devicePlugins) : { ...browser, ...globalThis.testDevice }
