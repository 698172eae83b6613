import { ref } from 'vue'

/** Does one thing at a time: what is asked for meanwhile, such as by a second tap, is not done. */
export function useBusy() {
  const busy = ref(false)

  async function oneAtATime<Result>(task: () => Promise<Result>) {
    if (busy.value) return
    busy.value = true
    try {
      return await task()
    } finally {
      busy.value = false
    }
  }

  return { busy, oneAtATime }
}
