import { stack } from '@/core/stack'
import { ensureLoggedIn } from '@/services/account/ensure-logged-in'
import type { ConfigMenuItem } from '@/services/config/remote-app-config'

/** Opens what a quick entry stands for: a web page, or a list of projects. */
export async function openHomeMenuItem({ id, name, linkUrl, needLogin, maxScore }: ConfigMenuItem) {
  if (needLogin === 1 && !await ensureLoggedIn()) return
  const title = name ?? ''
  if (linkUrl?.startsWith('http')) stack.open('/jsBridgeWebView', { url: linkUrl, title })
  else stack.open('/job/categoryList', { title, categoryId: id, maxScore })
}
