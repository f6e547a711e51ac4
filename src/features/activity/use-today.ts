import { ref, watch } from 'vue'
import { locator } from '@/core/locator'
import { useShown } from '@/core/view'
import { TaskCenterService } from './rewards/task-center-service'
import { todayDateText } from './today-date-text'

/** The day on this phone, as in "2026-01-05", for as long as somebody looks. With a new one everything is loaded anew, also when it came meanwhile. */
export function useToday() {
  const today = ref(todayDateText())
  const shown = useShown()
  watch(shown, (shown, _, onCleanup) => {
    if (!shown) return
    let timer: ReturnType<typeof setTimeout>
    onCleanup(() => clearTimeout(timer))
    const look = () => {
      timer = setTimeout(look, new Date().setHours(24, 0, 0, 0) - Date.now())
      const day = todayDateText()
      if (day === today.value) return
      today.value = day
      void locator.put(TaskCenterService).refreshSince(new Date().setHours(0, 0, 0, 0))
    }
    look()
  }, { immediate: true })
  return today
}
