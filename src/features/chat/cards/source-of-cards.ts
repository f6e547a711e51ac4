import type { ChatController } from '../chat-controller'

/** Where the projects on a chat's cards are found. */
export const sourceOfCards = ({ isSystemPush }: ChatController) => isSystemPush
  ? { source: 'chat_platform', source_name: '会话-平台优选' }
  : { source: 'chat', source_name: '会话-商家消息' }
