import { stack } from '@/core/stack'
import RewardDialog from './RewardDialog.vue'

interface Reward {
  amount: number
  title?: string
  /** Without a text there is no button. */
  button?: string
  /** The second way out, under the button. */
  link?: string
  /** Whether the figure counts coins. */
  unit?: boolean
}

/** Shows what was won. Answers true by the button, false by the link, and nothing when the dialog was left otherwise. */
export const showRewardDialog = ({ title = '恭喜你获得奖励', button = '确定', ...reward }: Reward) =>
  stack.show<boolean>('dialog', RewardDialog, { title, button, ...reward }).result
