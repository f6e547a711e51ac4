import { stack } from '../../stack'
import { lazily } from '../../utils/lazily'
import { fetchCode } from '../layers/fetch-code'

const loadSheet = lazily(() => import('./DateSheet.vue'))

export interface DateChoice {
  title: string
  from: Date
  to: Date
  /** The day that is chosen at first, written like the answer. */
  chosen?: string
  yearOnly?: boolean
}

/** Lets the person pick a day in a sheet. Answers "2024-05-01", of years "2024", and nothing when the sheet was left without one. */
export async function pickDate(choice: DateChoice): Promise<string | undefined> {
  const code = await fetchCode(loadSheet())
  return code && stack.show<string>('sheet', code.default, { ...choice }).result
}

/** Two days, written like the answer of `pickDate`. */
export interface DateRange {
  start: string
  end: string
}

const loadRangeSheet = lazily(() => import('./DateRangeSheet.vue'))

/** The same for the first and the last day of a time. */
export async function pickDateRange(choice: { from: Date, to: Date, chosen: DateRange }): Promise<DateRange | undefined> {
  const code = await fetchCode(loadRangeSheet())
  return code && stack.show<DateRange>('sheet', code.default, { ...choice }).result
}
