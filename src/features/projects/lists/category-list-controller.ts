/*
 * Loads the feed of a single category as soon as its page opens, and hands the feed's last request
 * on to the project's page.
 */
import { Controller } from '@/core/controller'
import type { PageArgs } from '@/core/pages'
import type { ProjectCard } from '@/services/project-card'
import { openProjectDetail } from '../open-project'
import { ProjectFeed } from '../project-feed'

/** The projects of one category. */
export class CategoryListController extends Controller {
  title = ''
  /**
   * Set in `onInit`, because it needs the page's arguments; nothing may read it earlier.
   */
  feed!: ProjectFeed

  override onInit({ title, categoryId, maxScore }: PageArgs['/job/categoryList']) {
    this.title = title ?? ''
    this.feed = new ProjectFeed({ categoryId, maxScore })
    this.own(() => this.feed.close())
    void this.feed.load()
  }

  open = (project: ProjectCard) =>
    openProjectDetail(project, { source: 'home_list', source_name: '首页列表', sourceDetail: this.feed.lastRequestParams })
}
