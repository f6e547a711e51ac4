import { showConfirmDialog } from '@/core/ui/layers/confirm-dialog'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import type { ContactEntry } from './contact-entry'
import { openContact, reportContactUsed } from './use-contact'

const POPUP = { popup_id: 'contact_confirm', popup_name: '聊天联系方式确认弹窗' }

/** Asks whoever leaves the contacts, or a chat with one, whether they have added the publisher. Answers true when they go and do so now, false when they say that they have. */
export async function showContactConfirmPopup(contacts: readonly ContactEntry[], projectId: string): Promise<boolean | undefined> {
  if (!contacts.length) return undefined
  AnalyticsService.trackEvent('popup_show', POPUP)
  return showConfirmDialog('提示', '是否已添加联系方式', '前去添加', {
    cancelText: '我已添加',
    onConfirm() {
      AnalyticsService.trackEvent('popup_click', { ...POPUP, action: 'go_add', action_name: '前去添加' })
      void reportContactUsed(projectId)
      void openContact(contacts)
    },
    onCancel: () => AnalyticsService.trackEvent('popup_click', { ...POPUP, action: 'added', action_name: '已添加' }),
  })
}
