import { copyText } from '@/core/ui/notes/copy-text'
import { openApp } from '@/core/utils/open-app'
import { reportSendMsg } from '@/features/im/outbox/report-send-msg'
import { MediaSaveUtil } from '@/features/media/media-save-util'
import { hasMiniProgramQrConfig, openMiniProgram } from '@/features/pay/mini-program'
import type { ContactEntry } from './contact-entry'

const WECHAT = 'weixin://'
const apps = new Map([['wechat', WECHAT], ['qq', 'mqq://']])

/** Tells the back end that a contact of the project is being used. */
export async function reportContactUsed(projectId: string) {
  if (projectId) await reportSendMsg(projectId, 'contact')
}

/** Copies the contact, and opens the app that it belongs into. */
export async function copyContact({ contactType, contactValue }: ContactEntry, app = apps.get(contactType)) {
  await copyText(contactValue, '已复制到剪贴板')
  if (app) await openApp(app)
}

/** Adds the publisher in WeChat by the picture of their code: at once, or by way of the album, where WeChat reads it. */
export async function addByQrCode(url: string) {
  if (hasMiniProgramQrConfig()) return void await openMiniProgram(url)
  void MediaSaveUtil.saveNetworkImage(url)
  await openApp(WECHAT)
}

/** Does with each contact what its kind asks for, one after the other. */
export async function openContact(contacts: readonly ContactEntry[]) {
  for (const contact of contacts) {
    const { contactType, contactValue } = contact
    if (contactType === 'qrcode') await addByQrCode(contactValue)
    else await copyContact(contact, contactType === 'phone' ? `tel:${contactValue}` : undefined)
  }
}
