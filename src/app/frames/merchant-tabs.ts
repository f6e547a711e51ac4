import candidates from '@/assets/sj/hx.svg'
import candidatesChosen from '@/assets/sj/hx_1.svg'
import mine from '@/assets/sj/wd.svg'
import mineChosen from '@/assets/sj/wd_1.svg'
import projects from '@/assets/sj/xm.svg'
import projectsChosen from '@/assets/sj/xm_1.svg'
import chat from '@/assets/sj/xx.svg'
import chatChosen from '@/assets/sj/xx_1.svg'
import { lazyPage } from '@/core/ui/layers/lazy-page'
import type { FrameTab } from '@/core/ui/tabs/frame-tab'
import { messagesTab } from '@/features/im/messages/messages-tab'
import type { MerchantTab } from '@/features/merchant/merchant-main-controller'

export const merchantTabs: Record<MerchantTab, FrameTab> = {
  candidates: { label: '候选人', icon: candidates, chosenIcon: candidatesChosen },
  projects: { label: '项目', icon: projects, chosenIcon: projectsChosen },
  chat: { label: '聊天', icon: chat, chosenIcon: chatChosen, ...messagesTab },
  mine: { label: '我的', icon: mine, chosenIcon: mineChosen, view: lazyPage(() => import('@/features/merchant/account/MerchantMinePage.vue')) },
}
