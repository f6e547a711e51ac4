/*
 * Holds several rankings and sends loading and refreshing to the chosen one. The others are
 * fetched when they are first chosen, and keep their items after that. Removal goes through all of
 * them, since one project may stand in several.
 */
import { Controller } from '@/core/controller'
import type { DictItem } from '@/services/config/remote-app-config'
import type { ProjectCard } from '@/services/project-card'
import { openDetail } from '../open-project'
import { Ranking, type RankingSizes } from './ranking'

/** The rankings that stand side by side on a page, of which one is chosen. */
export class Rankings extends Controller {
  readonly all: readonly Ranking[]
  chosen = 0

  constructor(types: readonly DictItem[], sizes?: RankingSizes) {
    super()
    this.all = types.map(type => new Ranking(type, sizes))
  }

  get current(): Ranking {
    // `chosen` must be an index within `all`; nothing here checks it, and with no rankings this is
    // undefined despite its type.
    return this.all[this.chosen]!
  }

  load = () => this.current.load()
  refresh = () => this.current.refresh()

  /** Answers whether that changes anything. */
  choose(index: number): boolean {
    if (index === this.chosen) return false
    this.chosen = index
    void this.load()
    return true
  }

  remove = (projectId: string) => {
    for (const ranking of this.all) ranking.remove(projectId)
  }

  open = (project: ProjectCard) => {
    const { name, body } = this.current
    return openDetail(project, { source: 'rank_list', source_name: name, sourceDetail: body }, () => this.remove(project.id))
  }
}
