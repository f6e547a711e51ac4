import { objectIn, type AboutProject } from '@/features/im/attached-data'
import type { OfflinePushInfo } from '@/platform/sdks/im'

export interface Sender {
  currentUserID: string
  currentNickName: string
}

const makers = {
  iosSound: 'default',
  oppoChannelID: 'oppo_channel_id',
  oppoCategory: 'IM',
  vivoCategory: 'IM',
  huaweiCategory: 'IM',
  honorImportance: 'NORMAL',
  meizuNotifyType: 0,
}

/** What the other side's phone shows of a message while their app is away. `template` is how that phone's maker wants to be told. */
export function pushInfo(sender: Sender, about: AboutProject, desc: string, template = ''): OfflinePushInfo {
  const title = sender.currentNickName || '新消息'
  return { title, desc, ext: buildPushExt(sender, about), vendorParams: fillXiaomiTemplate(template, desc, title) || undefined, makers }
}

/** What the app is given when that notification is tapped. */
const buildPushExt = ({ currentUserID, currentNickName }: Sender, { projectId, applyId }: AboutProject) => JSON.stringify({
  entity: {
    page_index: 'im_list',
    im_account_id: currentUserID || undefined,
    project_id: projectId || undefined,
    apply_id: applyId || undefined,
  },
  senderNickName: currentNickName,
})

/** The template is JSON that holds the texts as JSON in a text, with places for the title and the content. */
export function fillXiaomiTemplate(template: string, desc: string, title: string): string {
  const outer = objectIn(template)
  const texts = typeof outer?.xiaomiTemplateParam === 'string' ? objectIn(outer.xiaomiTemplateParam) : undefined
  if (!texts) return ''
  const fill = (text: string) => text.replace(/&(title|content)&/g, (_, place) => place === 'title' ? title : desc)
  const filled = Object.entries(texts).map(([key, value]) => [key, typeof value === 'string' ? fill(value) : value])
  return JSON.stringify({ ...outer, xiaomiTemplateParam: JSON.stringify(Object.fromEntries(filled)) })
}
