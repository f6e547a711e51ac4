import { ref, watch } from 'vue'
import { locator } from '@/core/locator'
import { useShown } from '@/core/view'
import { secondsUntil, type CoolDown } from './cool-down'
import { TaskCenterService } from './task-center-service'

/** When a load has brought nothing new, the next one comes so much later. */
const AGAIN = 10_000

const loadAll = (readyAt: number) => locator.put(TaskCenterService).refreshSince(readyAt)

/** The seconds that are left, for as long as somebody looks. At their end everything is loaded anew, or what `load` says; also when that came meanwhile. */
export function useCoolDown(coolDown: () => CoolDown, load: (readyAt: number) => Promise<unknown> = loadAll) {
  const left = ref(0)
  const shown = useShown()
  watch([() => coolDown().readyAt, shown], ([readyAt, shown], _, onCleanup) => {
    left.value = Math.min(secondsUntil(readyAt), coolDown().rest)
    if (!readyAt || !shown) return
    let timer: ReturnType<typeof setTimeout>
    let isOver = false
    onCleanup(() => {
      isOver = true
      clearTimeout(timer)
    })
    const loadAnew = async () => {
      await load(readyAt)
      if (!isOver) timer = setTimeout(loadAnew, AGAIN)
    }
    const tick = () => {
      const now = secondsUntil(readyAt)
      if (now > left.value) return void loadAnew()              // the clock was put back, and only the back end knows what is left
      left.value = now
      if (now) timer = setTimeout(tick, (readyAt - Date.now()) % 1000 || 1000)
      else void loadAnew()
    }
    tick()
  }, { immediate: true })
  return left
}
