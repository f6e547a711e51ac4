/*
 * Loads one project and its tag names, and loads them again whenever `published` fires. Both
 * results are set together, so the page doesn't show a new detail with old tags. A failed load
 * sets `failed` but leaves the earlier detail in place.
 */
import { Controller } from '@/core/controller'
import { ApiClient } from '@/core/net/api-client'
import { path } from '@/core/net/path'
import { stack } from '@/core/stack'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { fetchProjectTags, type ProjectTag } from '../project-tag'
import { published } from '../published'
import { ProjectDetail } from './project-detail'

/** One of the merchant's own projects, with its figures. */
export class ProjectDetailController extends Controller {
  projectId = ''
  detail?: ProjectDetail
  tagNames: readonly string[] = []
  failed = false
  private tags: readonly ProjectTag[] = []

  override onInit({ projectId }: { projectId?: unknown }) {
    this.projectId = String(projectId ?? '')
    this.on(published, () => void this.fetchDetail())
    void this.fetchDetail()
  }

  fetchDetail = async () => {
    // Loads can overlap, as after a change during a slow one. One that is no longer the newest
    // sets neither its result nor its failure.
    const isNewest = this.turn()
    this.failed = false
    try {
      const detail = ProjectDetail.fromJson(await ApiClient.merchant.get(path`/merchant/project/${this.projectId}`))
      const tagNames = await this.resolveTagNames(detail.tagIds)
      if (isNewest()) Object.assign(this, { detail, tagNames })
    } catch (error) {
      log('[ProjectDetail] fetchDetail error:', error)
      if (!isNewest()) return
      this.failed = true
      // With a detail on screen, `failed` alone could go unnoticed.
      if (this.detail) ToastUtil.show('加载失败')
    }
  }

  /** A project shows without its tags when they can't be had. */
  private async resolveTagNames(ids: ProjectDetail['tagIds']) {
    // A failed fetch leaves the list empty, so the next load that has tag ids asks again.
    if (ids.length && !this.tags.length) this.tags = await fetchProjectTags().catch(() => [])
    // An id without a known tag gives an empty array, which `flatMap` drops.
    return ids.flatMap(id => this.tags.find(tag => tag.id === id)?.tagName || [])
  }

  edit = () => void stack.open('/merchant/publish', { projectId: this.projectId })
}
