import { lazyPage } from '@/core/ui/layers/lazy-page'
import type { FrameTab } from '@/core/ui/tabs/frame-tab'
import { messagesTab } from '@/features/im/messages/messages-tab'
import type { MainTab } from '@/features/main/main-controller'
import HomePage from '@/features/projects/home/HomePage.vue'
import Item1 from '~icons/images/item1'
import Item1Chosen from '~icons/images/item1_1'
import Item2 from '~icons/images/item2'
import Item2Chosen from '~icons/images/item2_2'
import Item3 from '~icons/images/item3'
import Item3Chosen from '~icons/images/item3_3'
import Item4 from '~icons/images/item4'
import Item4Chosen from '~icons/images/item4_4'

export const mainTabs: Record<MainTab, FrameTab> = {
  home: { label: '项目', icon: Item1, chosenIcon: Item1Chosen, view: HomePage },
  chat: { label: '聊天', icon: Item2, chosenIcon: Item2Chosen, ...messagesTab },
  activity: { label: '活动', icon: Item4, chosenIcon: Item4Chosen, view: lazyPage(() => import('@/features/activity/tab/TaskCenterTabPage.vue')) },
  mine: { label: '我的', icon: Item3, chosenIcon: Item3Chosen, view: lazyPage(() => import('@/features/mine/MinePage.vue')) },
}
