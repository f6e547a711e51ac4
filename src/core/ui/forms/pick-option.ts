import { stack } from '../../stack'
import { lazily } from '../../utils/lazily'
import { fetchCode } from '../layers/fetch-code'

const loadSheet = lazily(() => import('./OptionSheet.vue'))

export interface Option<T> {
  value: T
  text: string
}

/**
 * Lets the person pick one of the options in a sheet. Answers its value, and nothing when the sheet was left without one.
 * `none` stands in the sheet's head, for a choice that can be taken back.
 */
export async function pickOption<T>(title: string, options: readonly Option<T>[], chosen?: T, none?: Option<T>): Promise<T | undefined> {
  const code = await fetchCode(loadSheet())
  return code && stack.show<T>('sheet', code.default, { title, options, chosen, none }).result
}
