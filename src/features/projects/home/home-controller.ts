/*
 * Keeps the home's tabs and the trending projects, loads a tab's list when it is chosen, and tells
 * analytics which list is on view. `currentTab` is an index into `tabs`, and most work goes to the
 * feed or the rankings of the tab it points to. A login or logout empties the feeds and fetches
 * the current tab again. Trending projects are fetched alongside, without holding up the lists. At
 * the start a popup may come first, and its outcome decides whether push cards are asked for.
 */
import { Controller } from '@/core/controller'
import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { readEntries } from '@/core/net/json-object'
import { lazily } from '@/core/utils/lazily'
import { MainController } from '@/features/main/main-controller'
import { AuthService } from '@/services/account/auth-service'
import { AnalyticsService } from '@/services/analytics/analytics-service'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { RemoteAppConfig } from '@/services/config/remote-app-config'
import { PushCardPoller } from '@/services/im/push-card-poller'
import { Launch } from '@/services/launch'
import type { ProjectCard } from '@/services/project-card'
import { FeedItem, projectsOf } from '../feed-item'
import { openDetail } from '../open-project'
import type { ProjectSource } from '../project-source'
import { buildHomeTabs, type HomeTab } from './home-tabs'

/**
 * The popup's code is asked for only once a popup is configured and somebody is logged in.
 */
const loadPopup = lazily(() => import('./show-home-popup'))

/** The user side's first tab: lists of projects side by side, and what stands over them. */
export class HomeController extends Controller {
  private readonly auth = locator.get(AuthService)
  private readonly service = locator.get(DeviceConfigService)
  private readonly pushCards = locator.get(PushCardPoller)
  /**
   * Fields are set in the order they stand in, so `service` has to come before this. The tabs stay
   * as built, even if `config` later returns something newer.
   */
  readonly tabs = buildHomeTabs(this.service.config)
  readonly kingkongItems = RemoteAppConfig.menuItems(this.service.config, 'home_kingkong')
  currentTab = 0
  /** Counts those who have looked at the lists, which begin at their top for each. */
  visitors = 1
  /** Absent until the back end has been asked. */
  trendingProjects?: readonly ProjectCard[]

  override onInit() {
    this.on(this.auth.loggedIn, this.startOver)
    this.on(this.auth.loggedOut, () => {
      // Goes back to the first tab before starting over, because the refresh there fetches
      // whichever tab is current.
      this.currentTab = 0
      this.startOver()
    })
    this.on(locator.get(MainController).tabChosen, tab => {
      if (tab === 'home') void this.fetchTrending()
    })
    for (const { feed } of this.tabs) this.own(() => feed.close())
    void this.tab.feed.load()
    void this.maybeShowHomePopup()
    void this.fetchTrending()
  }

  get config() {
    return this.service.config
  }

  get hasSearch() {
    // A missing switch counts as 1, so search is there unless the configuration says otherwise.
    return (this.config?.searchSwitch ?? 1) === 1
  }

  get isGuest() {
    return !this.auth.isLoggedIn
  }

  get tab(): HomeTab {
    // Never absent at the start, as `buildHomeTabs` puts a first tab in every row. An index given
    // to `selectMainTab` is not checked, so it has to be one of `tabs`.
    return this.tabs[this.currentTab]!
  }

  selectMainTab = (index: number) => {
    if (index === this.currentTab) return
    this.currentTab = index
    // Where rankings stand in for the feed, they are loaded instead. `currentTab` must be set
    // before, since this and the event below read the tab through it.
    void (this.tab.rankings ?? this.tab.feed).load()
    this.trackListView()
    void this.fetchTrending()
  }

  selectRankTab(tab: HomeTab, index: number) {
    // Only for a tab with rankings. The event then carries the new ranking's name, because that
    // tab's `name` is read anew each time.
    if (tab.rankings!.choose(index)) this.trackListView()
  }

  private trackListView() {
    const { key, name, categoryId } = this.tab
    AnalyticsService.trackEvent('job_list_view', { tab: key, tab_name: name, category_id: categoryId })
  }

  refreshCurrentTab = async () => {
    void this.fetchTrending()
    // Only the list is waited for; slow trending projects do not prolong the refresh.
    await (this.tab.rankings ?? this.tab.feed).refresh()
  }

  /** Another account has lists of its own. */
  private startOver = () => {
    this.visitors++
    for (const { feed } of this.tabs) feed.reset()
    void this.refreshCurrentTab()
  }

  /** A tab's projects, for its `EndlessList`. */
  listOf = (tab: HomeTab) => ({ ...tab.feed.shown, onRefresh: this.refreshCurrentTab, onMore: () => this.loadMore(tab) })

  async loadMore({ feed, key, name, categoryId }: HomeTab) {
    // No event unless a page has come. The count includes the new page, so the first scroll
    // reports page '2'.
    if (!await feed.loadMore()) return
    AnalyticsService.trackEvent('job_list_scroll', { tab: key, tab_name: name, category_id: categoryId, page: String(feed.pages) })
  }

  async fetchTrending() {
    // When fetches overlap, only the latest may set the projects, whatever order the answers come
    // in.
    const isNewest = this.turn('trending')
    try {
      const answer = await ApiClient.user.post('/app/project/trending', { body: { size: 3 } })
      const entries = readEntries(answer, FeedItem.fromJson)
      if (isNewest()) this.trendingProjects = projectsOf(entries).filter(({ id }) => id)
    } catch {
      // Keeps what an earlier fetch brought. The empty list only marks that the back end has been
      // asked.
      this.trendingProjects ??= []
    }
  }

  openFeedProject = (project: ProjectCard, tab: HomeTab) =>
    this.open(project, { source: 'home_list', source_name: '首页列表', tab: tab.key, tab_name: tab.name, sourceDetail: tab.feed.lastRequestParams })

  openTrendingProject = (project: ProjectCard) =>
    this.open(project, { source: 'home_list', source_name: '近期热榜推荐', tab: this.tab.key, tab_name: '', sourceDetail: this.tab.feed.lastRequestParams })

  private open(project: ProjectCard, from: ProjectSource) {
    // Taken at the tap, since another tab may be current by the time the application has gone
    // through.
    const { feed } = this.tab
    return openDetail(project, from, () => {
      feed.remove(project.id)
      void this.fetchTrending()
    })
  }

  /** Recommends a few projects at the start. Unless one of them is opened, push cards may follow. */
  private async maybeShowHomePopup() {
    if (locator.put(Launch).byLink) return
    const item = RemoteAppConfig.homeRecPopupItem(this.config)
    if (item) {
      if (this.isGuest) return
      const { homeRecPopupSize, homeRecPopupStyle } = this.config!
      const popup = loadPopup().then(({ showHomePopup }) => showHomePopup(item, homeRecPopupSize ?? 3, homeRecPopupStyle ?? 0))
      // A popup that fails to load or to fetch its projects counts as closed, so the push cards
      // still follow.
      if (!await popup.catch(() => true)) return
    }
    // The popup may have stayed open for long, and the home may be gone by now.
    if (!this.closed) this.pushCards.checkStartPush({ force: true })
  }
}
