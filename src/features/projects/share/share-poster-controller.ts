/*
 * Turns a poster element into a picture and hands it to the album or to WeChat. onInit stores the
 * project and starts loading the share address; until that is there, `ready` is false and handOver
 * does nothing. Both ways out pass through handOver, which captures the element anew each time and
 * runs under the failure text of its caller.
 */
import type { Args } from '@/core/controller'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { saveToAlbum } from '@/features/media/media-save-util'
import { PayAppsService } from '@/features/pay/pay-apps-service'
import { platform } from '@/platform'
import type { WeChatScene } from '@/platform/sdks/wechat'
import type { ProjectCard } from '@/services/project-card'
import { capture } from './capture'
import { fetchProjectShareUrl } from './share-url'

/** A project's poster. Nobody gets it before its code leads somewhere. */
export class SharePosterController extends PayAppsService {
  private project!: ProjectCard
  shareUrl = ''
  failed = false

  override onInit({ project }: Args) {
    this.project = project as ProjectCard
    void this.loadShareUrl()
  }

  loadShareUrl = async () => {
    // Cleared first, so a second try doesn't look failed while it waits. A failed request comes
    // back as an empty address, not as an error.
    this.failed = false
    this.shareUrl = await fetchProjectShareUrl(this.project)
    this.failed = !this.shareUrl
  }

  get ready() {
    return Boolean(this.shareUrl) && !this.busy
  }

  async saveToAlbum(poster: HTMLElement) {
    const isSaved = await this.handOver(poster, picture => saveToAlbum(platform.files.keep(picture, `poster_${Date.now()}`)), '保存失败')
    if (isSaved) ToastUtil.success('已保存到相册')
  }

  async shareImage(poster: HTMLElement, scene: WeChatScene) {
    await this.handOver(poster, async picture => {
      // Registration has to be finished before the picture is handed to WeChat.
      await this.registerWechatFromConfig()
      return this.shareImageToWechat(picture, scene)
    }, '分享失败')
  }

  /** Gives the poster's picture to whoever takes it, one at a time. */
  private async handOver(poster: HTMLElement, take: (picture: Blob) => Promise<boolean>, failure: string) {
    return this.ready && this.attempt(failure, async () => {
      // A taker that answers false is made to fail like one that throws, so `attempt` has one kind
      // of failure to handle.
      if (!await take(await capture(poster))) throw new Error('it was refused')
    })
  }
}
