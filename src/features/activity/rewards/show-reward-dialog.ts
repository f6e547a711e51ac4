import type { Component } from 'vue'
import type { Args } from '@/core/controller'
import { stack } from '@/core/stack'
import RewardDialog from './RewardDialog.vue'

export interface Reward {
  amount: number
  title?: string
  /** Without a text there is no button. */
  button?: string
  /** The second way out, under the button. */
  link?: string
  /** Whether the figure counts coins. */
  unit?: boolean
}

/** Opens a dialog of the coin games. Answers true by its button, false by its link, and nothing when it was left otherwise. */
export const showPrize = (view: Component, args: Args) => stack.show<boolean>('dialog', view, args, { motion: 'pop' }).result

/** Shows what was won. */
export const showRewardDialog = ({ title = '恭喜你获得奖励', button = '确定', ...reward }: Reward) =>
  showPrize(RewardDialog, { title, button, ...reward })
