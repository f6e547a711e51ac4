/*
 * Feeds `StepService` made-up sensor totals and checks what it makes of them: the difference from
 * the day's baseline, a new baseline when the day changes or the total falls, and the last total
 * when the sensor fails.
 */
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { platform } from '@/platform'
import { startApp, stopServers } from '@/testing/start-app'
import { StepService } from './step-service'

beforeEach(async () => void await startApp())
afterEach(() => void vi.useRealTimers())
afterAll(stopServers)

test('steps count from the day\'s first reading, and anew after a restart of the phone', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 0, 2, 8) })
  const read = (total: number) => {
    platform.steps.total = async () => total
    return StepService.getTodaySteps()
  }
  // The readings are awaited one after another. 12,000 becomes the baseline and gives 0, 12,500
  // gives 500; 300 lies below the baseline, so it replaces it and gives 0, and 340 gives 40.
  expect([await read(12_000), await read(12_500), await read(300), await read(340)]).toEqual([0, 500, 0, 40])
  // One minute past midnight. 900 is above the stored 300, but the date differs, so it starts
  // again at 0.
  vi.setSystemTime(new Date(2026, 0, 3, 0, 1))
  expect([await read(900), await read(910)]).toEqual([0, 10])
})

test('a silent sensor gives the last reading, a broken one as well', async () => {
  platform.steps.total = async () => 100
  await StepService.getTodaySteps()
  platform.steps.total = async () => 130
  expect(await StepService.getTodaySteps()).toBe(30)
  platform.steps.total = async () => { throw new Error('no sensor') }
  expect(await StepService.getTodaySteps()).toBe(30)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // A promise that never settles: the answer has to come from the limit of 3000 ms, which the
  // faked timers reach at once. The call has to start before the clock is moved.
  platform.steps.total = () => new Promise(() => {})
  const steps = StepService.getTodaySteps()
  await vi.advanceTimersByTimeAsync(3000)
  expect(await steps).toBe(30)
})
