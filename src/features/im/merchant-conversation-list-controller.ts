import { ConversationListController } from './conversation-list-controller'

/** The merchant's conversations. */
export class MerchantConversationListController extends ConversationListController {}
