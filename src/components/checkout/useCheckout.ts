import { ref, shallowRef } from 'vue'
import { openCheckout, type Kind, type Sale, type Step } from '#shared/checkout.ts'
import { chooseAgain, receive, Refusal } from '#shared/settlement.ts'
import { readRecord } from '#base/storage.ts'
import { outcomeOf } from '#blocks/call.ts'
import { pressedAt } from '#blocks/keys.ts'
import { UNREAD } from '#blocks/taps.ts'
import type { Payment } from '#base/unbooked.ts'
import * as components from '#store/components.ts'
import type { Id } from '#store/operation.ts'
import { useSettling, type Begun } from './settling.ts'

/** What a checkout is opened with. */
export interface Opened extends Partial<Begun> {
  sale: Sale
  kind?: Kind
  /** The sale, where the server has refused its bill. */
  paidAnew?: Id
  /** Why the sale has to be paid for again. */
  reason?: string
}

interface Options extends Opened {
  onChanged: (begun: Begun) => void
  onEnd: (payment: Payment | 'later') => void
  /** What may be chosen is there again after a refusal. */
  onOffered: () => void
}

/** A sale between "结账" and "结 账": what may be chosen for it, what was chosen, and why a step was not taken. */
export function useCheckout({ sale, kind = 'cashier', charged, chosen: before, paidAnew, reason = '', onChanged, onEnd, onOffered }: Options) {
  const open = ref(true)
  const storeBaseConfig = readRecord('app_store_local')?.storeBaseConfig
  const checkout = shallowRef(openCheckout(sale, storeBaseConfig, kind))
  const offered = ref<'loading' | 'ready' | 'failed'>('loading')
  const failure = ref('')
  /** Why a step was not taken. A notice would hide the sums or the methods. */
  const refusal = ref<string | undefined>(reason)
  let readFrom = 0
  /** What the cashier had chosen before, until it is there again. */
  let chosen = before

  const settlement = useSettling({
    sale, kind, paidAnew, charged, checkout, open, onChanged, onEnd,
    onRefused(why) {
      refusal.value = why
      readFrom = performance.now() + UNREAD
      // What was offered, such as a coupon, may be gone.
      load().then(onOffered)
    },
  })

  async function load() {
    if (offered.value === 'failed') offered.value = 'loading'
    const ask = kind === 'plugin' ? components.checkoutPlugin : components.checkout
    const { sc_consumeType: consumeType, member_id, return_param } = checkout.value
    const outcome = await outcomeOf(ask({ member_id, consumeType, return_param, paidAnew: settlement.buffered.value }))
    if (outcome.state === 'done') {
      const offer = outcome.data ?? {}
      checkout.value = receive(checkout.value, offer, kind)
      if (chosen) refusal.value = take(() => chooseAgain(chosen!, sale, offer, storeBaseConfig, kind)) ?? refusal.value
      chosen = undefined
      offered.value = 'ready'
    } else if (offered.value === 'loading') {
      failure.value = outcome.message
      offered.value = 'failed'
    }
  }

  /** Nothing moves once the server has been told. */
  const step: Step = (next, isDialog) => {
    if (settlement.settling.value) return '正在结账'
    const reason = take(next)
    refusal.value = isDialog ? '' : reason
    if (reason) readFrom = performance.now() + UNREAD
    return reason
  }

  function take(next: Parameters<Step>[0]) {
    try {
      checkout.value = next(checkout.value)
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      checkout.value = error.after
      return error.message
    }
  }

  return {
    ...settlement, open, checkout, offered, failure, refusal, load, step,
    /** Whether what is scanned or pressed now was meant for before the last refusal could be read, such as a number's when its field was left. */
    isUnread: () => pressedAt() < readFrom,
  }
}
