import { Dialog } from 'quasar'
import type { CameraOptions } from './device.ts'
import ScannerView from './ScannerView.vue'

/** Shows what the camera sees until it has read a code, or until one is typed; undefined when the user gives up. */
export function openScanner({ text_title: title, text_instructions: hint, camera: colour, drawSight: sight }: CameraOptions) {
  return new Promise<string | undefined>((resolve) => {
    Dialog.create({ component: ScannerView, componentProps: { title, hint, colour, sight } })
      .onOk(resolve)
      .onDismiss(() => resolve(undefined))
  })
}
