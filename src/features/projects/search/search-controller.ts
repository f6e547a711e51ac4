import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { within } from '@/core/utils/within'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import { DeviceConfigService } from '@/services/config/device-config-service'
import type { RemoteAppConfig } from '@/services/config/remote-app-config'
import { Rankings } from '../ranks/rankings'
import { ProjectSearch } from './project-search'
import { SearchHistory } from './search-history'

/** So long the rankings wait for the hot words above them, in ms. */
const PATIENCE = 2000

export class SearchController extends Controller {
  /** What stands in the search box. */
  text = ''
  history = SearchHistory.read()
  /** Not there until it is clear whether any come: what stands below them then stays where it is. */
  hotWords?: readonly string[]
  readonly rankings = rankingsOf(locator.get(DeviceConfigService).config)
  /** The search whose results are shown; the page's start without one. */
  shown?: ProjectSearch
  /** Whether another search is on its way. */
  searching = false

  override onInit() {
    for (const ranking of this.rankings?.all ?? []) void ranking.load()
    void this.loadHotWords()
  }

  submitTypedSearch = () => {
    const word = this.text.trim()
    if (word) void this.start(new ProjectSearch(word))
    else ToastUtil.show('请输入搜索内容')
  }

  searchHotWord = (word: string) => this.start(new ProjectSearch(word, true))
  searchHistoryEntry = (word: string) => this.start(new ProjectSearch(word))

  /** Only the newest search is ever shown; until it has an answer, what the last one has found stays. */
  private async start(search: ProjectSearch) {
    const isNewest = this.turn('search')
    const keyword = search.word
    this.text = keyword
    this.history = SearchHistory.add(keyword)
    AnalyticsService.trackEvent('job_search', { keyword })
    if (!this.shown?.list.pages) this.shown = search
    this.searching = true
    await search.list.refresh()
    if (!isNewest()) return
    this.shown = search
    this.searching = false
    if (search.list.pages) AnalyticsService.trackEvent('search_result_view', { keyword, result_count: String(search.list.items.length) })
  }

  clearKeyword = () => {
    this.turn('search')
    this.text = ''
    this.shown = undefined
    this.searching = false
  }

  clearHistory = () => {
    this.history = SearchHistory.clear()
  }

  selectRankTab = (index: number) => {
    const { rankings } = this
    if (rankings?.choose(index)) AnalyticsService.trackEvent('search_rank_view', { rank_type: rankings.current.type })
  }

  private async loadHotWords() {
    const asked = ApiClient.user.get('/app/project/hotword/list')
    const words = await (this.rankings ? within(PATIENCE, asked) : asked).catch(() => undefined)
    this.hotWords = Array.isArray(words) ? words.filter(word => typeof word === 'string') : []
  }
}

const rankingsOf = (config: RemoteAppConfig | undefined) =>
  config?.ranksEnabled && config.rankTypes ? new Rankings(config.rankTypes) : undefined
