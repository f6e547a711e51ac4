import { ref, watch } from 'vue'
import { locator } from '@/core/locator'
import { useShown } from '@/core/view'
import { secondsUntil } from './cool-down'
import { TaskCenterService } from './task-center-service'

const loadAll = (readyAt: number) => locator.put(TaskCenterService).refreshSince(readyAt)

/** The seconds left until `readyAt`, for as long as somebody looks. At their end everything is loaded anew, or what `load` says; also when that came meanwhile. */
export function useCoolDown(readyAt: () => number, load: (readyAt: number) => Promise<unknown> = loadAll) {
  const left = ref(0)
  const shown = useShown()
  watch([readyAt, shown], ([readyAt, shown], _, onCleanup) => {
    left.value = secondsUntil(readyAt)
    if (!readyAt || !shown) return
    let timer: ReturnType<typeof setTimeout>
    onCleanup(() => clearTimeout(timer))
    const tick = () => {
      const now = secondsUntil(readyAt)
      left.value = now > left.value ? 0 : now                        // a clock that was put back says nothing any longer
      if (left.value) timer = setTimeout(tick, (readyAt - Date.now()) % 1000 || 1000)
      else void load(readyAt)
    }
    tick()
  }, { immediate: true })
  return left
}
