import { Controller, type Args } from '@/core/controller'
import { asInt, textOf } from '@/core/net/json-object'
import { openProjectDetail } from '../open-project'
import type { ProjectCard } from '../project-card'
import { ProjectFeed } from '../project-feed'

/** The projects of one category. */
export class CategoryListController extends Controller {
  title = ''
  feed!: ProjectFeed

  override onInit({ title, categoryId, maxScore }: Args) {
    this.title = textOf(title ?? '')
    this.feed = new ProjectFeed({ categoryId: asInt(categoryId) ?? -1, maxScore: textOf(maxScore ?? '') })
    this.own(() => this.feed.close())
    void this.feed.load()
  }

  open = (project: ProjectCard) =>
    openProjectDetail(project, { source: 'home_list', source_name: '首页列表', sourceDetail: this.feed.lastRequestParams })
}
