import { Controller } from '@/core/controller'

/** The service's notices to whoever is signed in. */
export class NoticeService extends Controller {
  unreadCount = 0
}
