import { onBeforeUnmount, watch, type Ref } from 'vue'
import { notify } from '#base/notify.ts'
import { thisVisit } from '#blocks/visit.ts'
import type { Id } from '#store/operation.ts'

/**
 * Tells the cashier, once a customer's cart is read for the first time, that something of an earlier visit is in it. What is
 * there when only the page was loaded anew, or her card read again, belongs to the sale under way.
 */
export function useLeftBefore(member: Readonly<Ref<{ id: Id } | undefined>>) {
  const { recall, keep } = thisVisit()
  let served = recall('customer')
  let isNew = false
  let close = () => {}
  onBeforeUnmount(() => close())
  watch(member, (now) => {
    close()
    const id = now ? String(now.id) : null
    isNew = id !== null && id !== served
    served = id
    keep('customer', id)
  }, { flush: 'sync' })

  return (left: number) => {
    if (!left) close()
    else if (isNew) close = notify.fail('购物车中有上次未结账的商品', '请核对后再结账', { timeout: 5000 })
    isNew = false
  }
}
