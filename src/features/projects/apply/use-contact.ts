import { ApiClient } from '@/core/net/api-client'
import { idValue } from '@/core/net/json'
import { ToastUtil } from '@/core/ui/toast-util'
import { MediaSaveUtil } from '@/features/media/media-save-util'
import { platform } from '@/platform'
import type { ContactEntry } from './contact-entry'

const WECHAT = 'weixin://'
const apps = new Map([['wechat', WECHAT], ['qq', 'mqq://']])

/** Tells the back end that a contact of the project is being used. */
export async function reportContactUsed(projectId: string) {
  if (projectId) await ApiClient.user.post('/app/apply/send-msg', { body: { projectId: idValue(projectId), type: 1 } }).catch(() => {})
}

/** Copies the contact, and opens the app that it belongs into. */
export async function copyContact({ contactType, contactValue }: ContactEntry, app = apps.get(contactType)) {
  try {
    await platform.launcher.copyText(contactValue)
    ToastUtil.success('已复制到剪贴板')
  } catch {
    ToastUtil.error('复制失败')
  }
  if (app) await openApp(app)
}

/** Saves the code as a picture, for WeChat to read it from the album. */
export async function saveQrCode(url: string) {
  void MediaSaveUtil.saveNetworkImage(url)
  await openApp(WECHAT)
}

/** Does with each contact what its kind asks for, one after the other. */
export async function openContact(contacts: readonly ContactEntry[]) {
  for (const contact of contacts) {
    const { contactType, contactValue } = contact
    if (contactType === 'qrcode') await saveQrCode(contactValue)
    else if (contactType === 'phone') await copyContact(contact, `tel:${contactValue}`)
    else if (apps.has(contactType)) await copyContact(contact)
  }
}

/** A phone without the app stays where it is. */
async function openApp(url: string) {
  try {
    if (await platform.launcher.canOpen(url)) await platform.launcher.openExternal(url)
  } catch {
    // The contact is copied all the same.
  }
}
