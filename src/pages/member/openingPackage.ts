import { computed, onMounted, provide, reactive, ref, shallowRef, watch } from 'vue'
import { formatAmount } from '#shared/amount.ts'
import { notify } from '#base/notify.ts'
import { expectBill, forgetPayment, type Payment } from '#base/unbooked.ts'
import { useReading, type Reading } from '#blocks/read.ts'
import { isVerdict } from '#components/checkout/charge.ts'
import { settleEarlier, takePayment } from '#components/checkout/takePayment.ts'
import { doneText } from '#components/checkout/texts.ts'
import { lastSales } from '#components/checkout/useBill.ts'
import { giftsIn } from '#components/gifts/gifts.ts'
import type { MemberLevel } from '#store/memberLevel.ts'
import { ALREADY_OPENED, setData, type MemberChange } from '#store/memberList.ts'
import type { Id } from '#store/operation.ts'
import { getListData, type CardOpeningPackage } from '#store/paidreg.ts'
import type { Gifts } from '#store/qvCoupon.ts'
import { levelNow } from './soldLevel.ts'

export type OpeningPackage = CardOpeningPackage & Gifts
export type Opening = ReturnType<typeof useOpening>

const scene = 'paidreg'

export function priceOf({ pp_type, pp_selling_price }: OpeningPackage) {
  return Number(pp_type) === 2 ? formatAmount(pp_selling_price) : 0
}

/** What the customer is told of a package when she chooses it. */
function givenBy(offer: Partial<OpeningPackage> = {}) {
  const { pp_give_balance, pp_give_integral, pp_member_level, pp_is_level_equity } = offer
  const gifts = Object.values(giftsIn(offer)).flatMap((given) => given.map(({ id }) => id))
  return { pp_give_balance, pp_give_integral, pp_member_level, pp_is_level_equity, gifts }
}

/** The package that a card is opened with. It is paid once, however often the member's form has to be corrected after that. */
export function useOpening(levels: Reading<MemberLevel[]>) {
  const packages = useReading(() => getListData({ status: 1 }))
  const chosen = ref<Id>()
  const payment = shallowRef<Payment>()
  const offer = computed(() => packages.data.value?.find(({ id }) => String(id) === String(chosen.value)))
  let told = ''
  watch([chosen, () => Boolean(offer.value)], () => (told = JSON.stringify(givenBy(offer.value))), { flush: 'sync' })
  const levelOf = (offered?: OpeningPackage) => levels.data.value?.find(({ id }) => String(id) === String(offered?.pp_member_level))
  /** Whose card an earlier payment turned out to have opened. */
  const opened = shallowRef<{ id: Id; message: string }>()
  const due = computed(() => (!payment.value && offer.value ? priceOf(offer.value) : 0))

  function keep(paid: Payment) {
    payment.value = paid
    opened.value = undefined
    chosen.value = paid.payload?.paidRegPackageId as Id
  }

  const bookEarlier = () => settleEarlier(keep, { kind: 'plugin' })
  provide(lastSales, { bookEarlier })
  onMounted(bookEarlier)

  return reactive({
    packages, chosen, payment, due, opened, levelOf,
    /** The chosen package's own, which no other goes before. */
    level: computed(() => levelOf(offer.value)),

    /** False when the customer has not paid, or would miss something. */
    async pay(customer?: string): Promise<boolean> {
      const level = !payment.value && Number(offer.value?.pp_is_level_equity) === 1 && levelOf(offer.value)
      const now = level && await levelNow(level)
      if (level && !now) return false
      if (now && now.ended.length) {
        notify.fail('注意', `该开卡套餐中的${now.ended[0]}已过期，请选择其他套餐`)
        return false
      }
      if (!due.value) return true
      // An earlier payment may be another customer's than the one whose data are in the form: the cashier looks again.
      if (!(await settleEarlier(keep, { next: {}, kind: 'plugin' })) || payment.value) return false
      const given = givenBy(offer.value)
      if (JSON.stringify(given) !== told) {
        notify.fail('注意', '该开卡套餐的赠送已变化，请重新选择')
        return false
      }
      const payload = { sc_consumeType: scene, paidRegPackageId: chosen.value, ...given }
      const paid = await takePayment({ scene, amount: due.value, customer, payload }, { kind: 'plugin' })
      // The server may have refused what was offered before.
      if (!paid) packages.refresh()
      if (!paid || paid === 'later') return false
      keep(paid)
      notify.ok('操作成功', doneText(paid, '收银成功'), { timeout: 5000 })
      return true
    },

    /** Asks again what is to become of the payment, such as when the customer wants it back. */
    reconsider() {
      payment.value = undefined
      return bookEarlier()
    },

    /** Saves a new member with what she was sold. */
    async save(member: MemberChange) {
      const paid = payment.value
      const packageInfo = offer.value ?? { id: chosen.value } as OpeningPackage
      const hasNone = paid && expectBill(paid)
      const reply = await setData({ ...member, ...(chosen.value && { paidregPayInfo: { packageInfo, payInfo: paid?.result } }) })
      const { code, data, earlier } = reply
      if (code !== 200 && isVerdict(code)) hasNone?.()
      if (!paid || (code !== 200 && code !== ALREADY_OPENED)) return reply
      // Her card may have been opened by an earlier try, before she paid for a package.
      const isUsed = !earlier || earlier.as.includes(JSON.stringify(paid.result))
      if (isUsed) forgetPayment(paid)
      if (isUsed && code === 200) return reply
      const message = isUsed ? reply.message : `【${data.mem_memberName}】的卡先前已经开好，没有这个开卡套餐`
      payment.value = undefined
      opened.value = { id: data.id, message }
      if (isUsed) return reply
      void bookEarlier()
      return { ...reply, code: ALREADY_OPENED, message: `${message}。请放弃这笔收款，退还顾客` }
    },
  })
}
