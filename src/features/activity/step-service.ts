import { StorageUtil } from '@/core/storage/storage-util'
import { log } from '@/core/utils/log'
import { within } from '@/core/utils/within'
import { platform } from '@/platform'
import { todayDateText } from './today-date-text'

const SENSOR_LIMIT = 3000

/** Today's steps, counted from the day's first reading: the sensor only knows the steps since the phone was started. */
export const StepService = {
  cachedTotal: undefined as number | undefined,

  requestPermission: () => platform.steps.requestAccess(),

  async getTodaySteps(): Promise<number> {
    try {
      const total = await StepService.readSensorTotal()
      return total === undefined ? 0 : StepService.todaySteps(total)
    } catch (error) {
      log('[StepService] getTodaySteps error:', error)
      return 0
    }
  },

  /** A silent sensor gives the last total of this run. */
  async readSensorTotal() {
    const total = await within(SENSOR_LIMIT, platform.steps.total()).catch(() => undefined)
    return StepService.cachedTotal = total ?? StepService.cachedTotal
  },

  todaySteps(total: number): number {
    const today = todayDateText()
    const baseline = StorageUtil.getInt('xj_step_baseline_value') ?? 0
    if (StorageUtil.getString('xj_step_baseline_date') === today && total >= baseline) return total - baseline
    void StorageUtil.setString('xj_step_baseline_date', today)       // a new day, or the phone has been restarted
    void StorageUtil.setInt('xj_step_baseline_value', total)
    return 0
  },
}
