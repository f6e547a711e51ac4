import { ApiClient } from '@/core/net/api-client'
import { path } from '@/core/net/path'
import { log } from '@/core/utils/log'
import { reportSendMsg } from './report-send-msg'

/** What a back end is told once a message has arrived: a user has sent something for a project, or a merchant has answered an application. */
export type Report = { projectId: string, what: 'text' | 'image' | 'video' } | { applyId: string }

export async function tellBackEnd(report: Report) {
  if ('what' in report) return reportSendMsg(report.projectId, report.what)
  try {
    await ApiClient.merchant.post(path`/merchant/apply/${report.applyId}/mark-reply`)
  } catch (error) {
    log('[MerchantChat] markReply error:', error)
  }
}
