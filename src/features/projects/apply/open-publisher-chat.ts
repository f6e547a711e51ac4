import { stack, type Layer } from '@/core/stack'
import { ToastUtil } from '@/core/ui/toast-util'
import type { ProjectCard } from '../project-card'

interface ChatArgs {
  /** The person has just applied. */
  fromApply: boolean
  applyId: string
  /** The chat asks before it is left. */
  showReturnDialog?: true
}

/** Opens the chat about a project with its publisher, whose account in the IM cloud is `userID`. */
export function openPublisherChat(project: ProjectCard, userID: string, args: ChatArgs): Layer | undefined {
  if (userID) return stack.open('/chat/detail', { userID, showName: project.publisherName, jobInfo: project, ...args })
  ToastUtil.show('暂时无法联系发布者')
  return undefined
}
