import { onBeforeUnmount, watch, type Ref } from 'vue'
import { notify } from '#base/notify.ts'
import { thisVisit } from '#blocks/visit.ts'
import type { Id } from '#store/operation.ts'

/**
 * Tells the cashier, once a customer's cart is read for the first time, that something of an earlier visit is in it; of the guests'
 * cart it is told when the page is opened. What is there when only the page was loaded anew, or her card read again, belongs to the
 * sale under way.
 */
export function useLeftBefore(member: Readonly<Ref<{ id: Id } | undefined>>, { title, caption } = { title: '购物车中有上次未结账的商品', caption: '请核对后再结账' }) {
  const { recall, keep } = thisVisit()
  /** Nobody yet, or a guest, who has no number. */
  let served: string | null = recall('customer')
  let isNew = served === null
  /** Whether the guests' cart was read: a booking may come before it. */
  let isKnown = !isNew
  let close = () => {}
  onBeforeUnmount(() => close())

  function serve(id: string) {
    isNew = id ? id !== served : !isKnown
    served = id
    keep('customer', id)
  }

  watch(member, (now) => {
    // What was left with the guests goes along with her.
    if (served) close()
    serve(now ? String(now.id) : '')
  }, { flush: 'sync' })

  /** Of what is there now, so much was left. */
  return (left: number, now = left) => {
    if (!now) close()
    else if (isNew && left) {
      close()
      close = notify.fail(title, caption, { timeout: 5000 })
    }
    isNew = false
    if (!served) isKnown = true
    if (served === null) serve('')
  }
}
