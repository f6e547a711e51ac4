import { stack } from '../../stack'
import { lazily } from '../../utils/lazily'

const loadSheet = lazily(() => import('./OptionSheet.vue'))

export interface Option<T> {
  value: T
  text: string
}

/** Lets the person pick one of the options in a sheet. Answers its value, and nothing when the sheet was left without one. */
export async function pickOption<T>(title: string, options: readonly Option<T>[], chosen?: T): Promise<T | undefined> {
  const { default: OptionSheet } = await loadSheet()
  return stack.show<T>('sheet', OptionSheet, { title, options, chosen }).result
}
