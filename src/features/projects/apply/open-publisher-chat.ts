import type { Layer } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { openChat, type ChatArgs } from '@/services/im/open-chat'
import type { ProjectCard } from '@/services/project-card'

/** Opens the chat about a project with its publisher, whose account in the IM cloud is `userID`. */
export function openPublisherChat(project: ProjectCard, userID: string, args: Partial<ChatArgs> = {}): Layer | undefined {
  if (userID) return openChat({ userID, showName: project.publisherName, jobInfo: project, ...args })
  ToastUtil.show('暂时无法联系发布者')
  return undefined
}
