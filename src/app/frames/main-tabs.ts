/*
 * Gives each tab of the user's frame its label, icons and view. The home page is imported directly
 * and so is there with the frame, while activity and mine are loaded lazily.
 */
import { lazyPage } from '@/core/ui/layers/lazy-page'
import type { FrameTab } from '@/core/ui/tabs/frame-tab'
import { messagesTab } from '@/features/im/messages/messages-tab'
import type { MainTab } from '@/features/main/main-controller'
import HomePage from '@/features/projects/home/HomePage.vue'
import Activity from '~icons/images/tab-activity'
import ActivityChosen from '~icons/images/tab-activity-chosen'
import Chat from '~icons/images/tab-chat'
import ChatChosen from '~icons/images/tab-chat-chosen'
import Home from '~icons/images/tab-home'
import HomeChosen from '~icons/images/tab-home-chosen'
import Mine from '~icons/images/tab-mine'
import MineChosen from '~icons/images/tab-mine-chosen'

/**
 * The `Record` type makes a tab without an entry a compile error. `messagesTab` is spread last, so
 * its fields would win over a label or icon given before it.
 */
export const mainTabs: Record<MainTab, FrameTab> = {
  home: { label: '项目', icon: Home, chosenIcon: HomeChosen, view: HomePage },
  chat: { label: '聊天', icon: Chat, chosenIcon: ChatChosen, ...messagesTab },
  activity: { label: '活动', icon: Activity, chosenIcon: ActivityChosen, view: lazyPage(() => import('@/features/activity/tab/TaskCenterTabPage.vue'), { soon: true }) },
  mine: { label: '我的', icon: Mine, chosenIcon: MineChosen, view: lazyPage(() => import('@/features/mine/MinePage.vue'), { soon: true }) },
}
