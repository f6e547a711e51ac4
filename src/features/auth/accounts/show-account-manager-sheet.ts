import { stack } from '@/core/stack'
import AccountManagerSheet from './AccountManagerSheet.vue'

/** Answers "logout", "switch:" with the phone of an account (none for a new one), or nothing. */
export const showAccountManagerSheet = () => stack.show<string>('sheet', AccountManagerSheet).result
