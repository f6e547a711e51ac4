/*
 * Gives each tab of the merchant's frame its label, icons and view. The chat tab takes its content
 * from the same `messagesTab` as the user's frame; the other views are lazy imports, so their code
 * stays out of the first load.
 */
import { lazyPage } from '@/core/ui/layers/lazy-page'
import type { FrameTab } from '@/core/ui/tabs/frame-tab'
import { messagesTab } from '@/features/im/messages/messages-tab'
import type { MerchantTab } from '@/features/merchant/merchant-main-controller'
import Candidates from '~icons/merchant/tab-candidates'
import CandidatesChosen from '~icons/merchant/tab-candidates-chosen'
import Chat from '~icons/merchant/tab-chat'
import ChatChosen from '~icons/merchant/tab-chat-chosen'
import Mine from '~icons/merchant/tab-mine'
import MineChosen from '~icons/merchant/tab-mine-chosen'
import Projects from '~icons/merchant/tab-projects'
import ProjectsChosen from '~icons/merchant/tab-projects-chosen'

/**
 * Typed by `MerchantTab`, so a new tab name does not compile until it has an entry here. The
 * frame's icons come from a set of its own.
 */
export const merchantTabs: Record<MerchantTab, FrameTab> = {
  candidates: { label: '候选人', icon: Candidates, chosenIcon: CandidatesChosen, view: lazyPage(() => import('@/features/merchant/candidates/CandidatesPage.vue')) },
  projects: { label: '项目', icon: Projects, chosenIcon: ProjectsChosen, view: lazyPage(() => import('@/features/merchant/projects/ProjectsPage.vue')) },
  chat: { label: '聊天', icon: Chat, chosenIcon: ChatChosen, ...messagesTab },
  mine: { label: '我的', icon: Mine, chosenIcon: MineChosen, view: lazyPage(() => import('@/features/merchant/account/MerchantMinePage.vue')) },
}
