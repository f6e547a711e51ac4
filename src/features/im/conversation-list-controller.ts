import { Controller } from '@/core/controller'

/** The user's conversations. */
export class ConversationListController extends Controller {
  unreadTotal = 0
}
