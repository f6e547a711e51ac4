/*
 * Turns the configuration into the row of tabs that the home shows, each with a feed of its own
 * and the names analytics know it by. Named menu entries become tabs, with discover and hot pulled
 * to the front and the rankings added at the end.
 */
import { RemoteAppConfig, type ConfigMenuItem, type DictItem } from '@/services/config/remote-app-config'
import { categoryValue, ProjectFeed, type SharedPaging } from '../project-feed'
import { Rankings } from '../ranks/rankings'

export interface HomeTab {
  readonly kind: 'feed' | 'discover' | 'hot' | 'ranks'
  readonly title: string
  /** What analytics call the tab. */
  readonly key: string
  readonly name: string
  readonly categoryId: string
  readonly ad: ConfigMenuItem['adConfig']
  readonly feed: ProjectFeed
  /** Stand in the place of the feed. */
  readonly rankings?: Rankings
}

/** The home's tabs: the chosen projects first, then as the configuration has them, the rankings last. */
export function buildHomeTabs(config: RemoteAppConfig | undefined): HomeTab[] {
  const items = RemoteAppConfig.menuItems(config, 'home_tab').filter(({ name }) => name)
  const discover = items.find(({ identifier }) => identifier === 'home_discover')
  const hot = items.find(({ identifier }) => identifier === 'home_hot')
  const others = items.filter(({ identifier }) => identifier !== 'home_discover' && identifier !== 'home_hot')

  // One object handed to every feed of this row; each call of `buildHomeTabs` makes a new one.
  const shared: SharedPaging = {}
  // Key and name fall back to the title, so an entry named '线上' is reported as '线上' in both,
  // whereas discover is 'faxian' whatever its title.
  const tab = (kind: HomeTab['kind'], title: string, item?: ConfigMenuItem, key = title, name = title): HomeTab => {
    const feed = new ProjectFeed({ categoryId: item?.id, maxScore: item?.maxScore, extra: { needApplyAvatars: true } }, shared)
    return { kind, title, key, name, categoryId: String(categoryValue(item?.id)), ad: item?.adConfig ?? null, feed }
  }
  return [
    tab('feed', '精选', undefined, 'jingxuan'),
    ...discover ? [tab('discover', discover.name!, discover, 'faxian', '发现')] : [],
    ...hot ? [tab('hot', hot.name!, hot, 'remen', '热门')] : [],
    ...others.map(item => tab('feed', item.name!, item)),
    ...config?.rankTypes ? [withRankings(tab('ranks', '实时热榜', undefined, 'reshirebang'), config.rankTypes)] : [],
  ]
}

function withRankings(tab: HomeTab, types: readonly DictItem[]): HomeTab {
  const rankings = new Rankings(types, { size: 7, detailSize: 13 })
  // The getter has to come after the spread to replace the fixed name. Spreading the result once
  // more would freeze the name at the ranking current then.
  return { ...tab, rankings, get name() { return rankings.current.name } }
}
