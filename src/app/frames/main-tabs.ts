import item1 from '@/assets/images/item1.svg'
import item1Chosen from '@/assets/images/item1_1.svg'
import item2 from '@/assets/images/item2.svg'
import item2Chosen from '@/assets/images/item2_2.svg'
import item3 from '@/assets/images/item3.svg'
import item3Chosen from '@/assets/images/item3_3.svg'
import item4 from '@/assets/images/item4.svg'
import item4Chosen from '@/assets/images/item4_4.svg'
import { lazyPage } from '@/core/ui/layers/lazy-page'
import type { FrameTab } from '@/core/ui/tabs/frame-tab'
import { messagesTab } from '@/features/im/messages/messages-tab'
import type { MainTab } from '@/features/main/main-controller'
import HomePage from '@/features/projects/home/HomePage.vue'

export const mainTabs: Record<MainTab, FrameTab> = {
  home: { label: '项目', icon: item1, chosenIcon: item1Chosen, view: HomePage },
  chat: { label: '聊天', icon: item2, chosenIcon: item2Chosen, ...messagesTab },
  activity: { label: '活动', icon: item4, chosenIcon: item4Chosen },
  mine: { label: '我的', icon: item3, chosenIcon: item3Chosen, view: lazyPage(() => import('@/features/mine/MinePage.vue')) },
}
