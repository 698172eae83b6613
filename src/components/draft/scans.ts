import { computed, reactive, shallowRef } from 'vue'
import { formatAmount } from '#shared/amount.ts'
import { now } from '#base/clock.ts'
import { notify } from '#base/notify.ts'
import { desk, readRecord, writeRecord, type Scan } from '#base/storage.ts'
import { inTime, isInDoubt } from '#blocks/call.ts'
import { newNumber, withNumber } from '#blocks/once.ts'
import type { Reply } from '#store/operation.ts'

/**
 * What was scanned for a draft stays on this device, with the number of its request, until the server has answered: it is
 * neither lost without a connection nor counted twice when it is sent again.
 */
export function useScans(draft: () => string) {
  const stored = shallowRef(readRecord('app_unsent_scans') ?? [])
  const onTheirWay = reactive(new Set<string>())
  const here = () => `${desk()} ${draft()}`

  function store(change: (scans: Scan[]) => Scan[]) {
    stored.value = change(readRecord('app_unsent_scans') ?? [])
    writeRecord('app_unsent_scans', stored.value)
  }

  /** Whoever dismisses a code means all that was said of it: it waits until none of that is on its way. */
  const lost = computed(() => {
    const scans = stored.value.filter((scan) => scan.draft === here())
    const sent = scans.filter(({ number }) => onTheirWay.has(number)).map(({ code }) => code)
    return scans.filter(({ code }) => !sent.includes(code))
  })
  const dismissed = new Set<string>()

  return {
    /** What got no answer. */
    get lost() {
      return lost.value
    },

    /** Each code with how many there are, where one reading stands for so many. */
    summary(one: number) {
      const pieces = new Map<string, number>()
      for (const { code, more = one, typed = 0 } of lost.value) pieces.set(code, formatAmount((pieces.get(code) ?? 0) + more + typed))
      return [...pieces].map(([code, quantity]) => ({ code, quantity }))
    },

    make(said: Pick<Scan, 'code' | 'more' | 'corrects' | 'depot'> & Partial<Pick<Scan, 'at'>>): Scan {
      const scan = { at: now(), ...said, draft: here(), number: newNumber() }
      onTheirWay.add(scan.number)
      store((scans) => [...scans, scan])
      return scan
    },

    /** What got no answer, to be sent once more. */
    again() {
      const scans = lost.value
      for (const { number } of scans) onTheirWay.add(number)
      return scans
    },

    /** Sends it. An answer may still come when nobody waits for it any more. */
    send<Data>({ number, code: goods }: Scan, request: () => Promise<Reply<Data>>) {
      const reply = withNumber(request, number)
      reply.then(({ code }) => {
        if (code === 200 && dismissed.delete(number)) notify.fail('注意', `${goods} 忽略前已经发送，请核对数量`)
        if (code !== 401 && !isInDoubt(code)) store((scans) => scans.filter((scan) => scan.number !== number))
      }, () => {})
      const known = inTime(reply)
      known.catch(() => {}).finally(() => onTheirWay.delete(number))
      return known
    },

    /** Keeps how many more were typed, if it still waits. */
    raise(number: string, more: number) {
      store((scans) => scans.map((scan) => scan.number === number ? { ...scan, typed: formatAmount((scan.typed ?? 0) + more) } : scan))
    },

    dismiss(code: string) {
      const gone = lost.value.filter((scan) => scan.code === code).map(({ number }) => number)
      for (const number of gone) dismissed.add(number)
      store((scans) => scans.filter(({ number }) => !gone.includes(number)))
    },
  }
}
