import { lazyPage } from '@/core/ui/layers/lazy-page'
import type { FrameTab } from '@/core/ui/tabs/frame-tab'
import { messagesTab } from '@/features/im/messages/messages-tab'
import type { MerchantTab } from '@/features/merchant/merchant-main-controller'
import Candidates from '~icons/sj/hx'
import CandidatesChosen from '~icons/sj/hx_1'
import Mine from '~icons/sj/wd'
import MineChosen from '~icons/sj/wd_1'
import Projects from '~icons/sj/xm'
import ProjectsChosen from '~icons/sj/xm_1'
import Chat from '~icons/sj/xx'
import ChatChosen from '~icons/sj/xx_1'

export const merchantTabs: Record<MerchantTab, FrameTab> = {
  candidates: { label: '候选人', icon: Candidates, chosenIcon: CandidatesChosen, view: lazyPage(() => import('@/features/merchant/candidates/CandidatesPage.vue')) },
  projects: { label: '项目', icon: Projects, chosenIcon: ProjectsChosen, view: lazyPage(() => import('@/features/merchant/projects/ProjectsPage.vue')) },
  chat: { label: '聊天', icon: Chat, chosenIcon: ChatChosen, ...messagesTab },
  mine: { label: '我的', icon: Mine, chosenIcon: MineChosen, view: lazyPage(() => import('@/features/merchant/account/MerchantMinePage.vue')) },
}
