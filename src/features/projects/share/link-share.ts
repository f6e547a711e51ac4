import { ToastUtil } from '@/core/ui/notes/toast-util'
import { PayAppsService } from '@/features/pay/pay-apps-service'
import type { WeChatScene } from '@/platform/sdks/wechat'
import type { ProjectCard } from '@/services/project-card'
import { askShareUrl } from './share-url'

/** Sends a project to WeChat as a card that leads to its page. */
export class LinkShare extends PayAppsService {
  async shareLink(project: ProjectCard, scene: WeChatScene) {
    await this.registerWechatFromConfig()
    const [thumbnail, url] = await Promise.all([logo(), askShareUrl(project).catch(() => undefined)])
    if (!url || typeof url !== 'string') return ToastUtil.show('获取分享链接失败')
    const { title, description } = project
    const page = { url, title, description: description || title, thumbnail }
    if (!await this.shareWebPageToWechat(page, scene)) ToastUtil.show('分享失败')
  }
}

/** A bitmap, as WeChat wants it. On a line that has come to a stand the card goes without. */
async function logo() {
  try {
    const answer = await fetch('/icon-192.png', { signal: AbortSignal.timeout(3000) })
    return answer.ok ? await answer.blob() : undefined
  } catch {
    return undefined
  }
}
