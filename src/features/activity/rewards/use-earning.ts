import { computed, ref } from 'vue'
import { locator } from '@/core/locator'
import { TaskEvents } from './task-events'

/** For a button that earns coins: `start` does it, and `busy` holds while the back end is asked. */
export function useEarning(earn: () => Promise<unknown>) {
  const events = locator.put(TaskEvents)
  const started = ref(false)

  async function start() {
    if (started.value) return
    started.value = true
    try {
      await earn()
    } finally {
      started.value = false
    }
  }
  return { start, busy: computed(() => started.value && events.busy) }
}
