/*
 * Fetches one ranking and keeps its last good list. `load` is for showing it and asks only when
 * needed, while `refresh` always asks. Refreshes may overlap: `turn` lets only the newest one
 * change the state, and a failure leaves `items` as they were.
 */
import { Controller } from '@/core/controller'
import { ApiClient } from '@/core/net/api-client'
import type { DictItem } from '@/services/config/remote-app-config'
import { RankItem } from './rank-item'

export interface RankingSizes {
  /** How many are ranked at the top, and how many follow. */
  size: number
  detailSize: number
}

/** One ranking of projects. */
export class Ranking extends Controller {
  items: readonly RankItem[] = []
  loaded = false
  failed = false
  readonly name: string
  readonly type: string
  readonly body: Record<string, unknown>
  private refreshing = false

  constructor({ dictLabel, dictValue }: DictItem, sizes?: RankingSizes) {
    super()
    this.name = dictLabel || '实时热榜'
    this.type = dictValue
    this.body = { rankingType: dictValue, ...sizes }
  }

  /** Loads the ranking, unless it is here or on its way. */
  async load() {
    // Goes by the items, not by `loaded`, so a ranking that came back empty is asked for again.
    if (!this.items.length && !this.refreshing) await this.refresh()
  }

  refresh = async () => {
    const isNewest = this.turn()
    this.refreshing = true
    try {
      const items = RankItem.parse(await ApiClient.user.post('/app/project/ranks', { body: this.body }))
      if (!isNewest()) return
      this.items = items
      this.loaded = true
      this.failed = false
    } catch {
      if (isNewest()) this.failed = true
    } finally {
      // An overtaken refresh must not clear the flag, or `load` could send another request while
      // the newest is still open.
      if (isNewest()) this.refreshing = false
    }
  }

  remove(projectId: string) {
    this.items = this.items.filter(({ project }) => project.id !== projectId)
  }
}
