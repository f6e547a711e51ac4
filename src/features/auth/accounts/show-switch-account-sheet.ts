import { stack } from '@/core/stack'
import type { RecentAccount } from '@/services/account/recent-accounts'
import type { UserInfo } from '@/services/account/user-info'
import SwitchAccountSheet from './SwitchAccountSheet.vue'

/** Answers the phone of the chosen account, an empty one for a new account, or nothing. */
export const showSwitchAccountSheet = (accounts: RecentAccount[], current: UserInfo | null) =>
  stack.show<string>('sheet', SwitchAccountSheet, { accounts, current }).result
