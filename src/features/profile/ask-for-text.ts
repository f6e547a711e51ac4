import { stack } from '@/core/stack'
import TextSheet from './TextSheet.vue'

/** Asks for a few words in a sheet. Answers them without the spaces around; an empty text only where that `mayBeEmpty`, and nothing when the sheet was left. */
export const askForText = (title: string, hint: string, mayBeEmpty = false) => stack.show<string>('sheet', TextSheet, { title, hint, mayBeEmpty }).result
