import { AnalyticsService } from '@/services/analytics/analytics-service'

const cards = {
  publish_card: '发布卡',
  top_card: '置顶卡',
  unlock_card: '解锁卡',
  contact_card: '联系卡',
  refresh_card: '刷新卡',
  shop: '我的道具',
  recharge: '充值',
}

const cardBuySources = {
  publish_quota_full: '发布额度用完',
  candidates_top: '候选人-置顶卡',
  candidates_unlock: '候选人-解锁卡',
  candidates_contact: '候选人-联系卡',
  projects_top: '项目-置顶卡',
  projects_refresh: '项目-刷新卡',
  projects_top_badge: '项目-置顶角标',
  mine_shop: '我的-道具',
  mine_top_expire: '我的-置顶卡过期',
}

const realNameSources = {
  mine: '商家我的-实名认证',
  publish_check: '发布流程-检查实名',
  candidates_top: '候选人-顶部置顶卡',
  candidates_unlock: '候选人-联系卡',
  projects_top: '项目-顶部置顶卡',
  projects_refresh: cardBuySources.projects_refresh,
  projects_item: '项目-列表项扣费操作',
  mine_shop: '我的道具-购买道具',
}

const publishSources = {
  candidates_top: '候选人-顶部发布',
  candidates_hero: '候选人-英雄区发布',
  projects_top: '项目-顶部发布',
  projects_empty: '项目-空状态发布',
  mine_quick: '我的-快速发布',
  shortcut: '桌面快捷方式',
  tab_fab: '底部悬浮发布',
}

export type CardBuySource = keyof typeof cardBuySources
export type RealNameSource = keyof typeof realNameSources
export type PublishSource = keyof typeof publishSources

/** A tap that leads to buying a card. */
export function trackCardBuyClick(card: keyof typeof cards, source: CardBuySource) {
  AnalyticsService.trackEvent('merchant_card_buy_click', {
    mch_card_type: card, mch_card_type_name: cards[card], mch_source: source, mch_source_name: cardBuySources[source],
  })
}

/** A tap that leads to the verification of the merchant's name. */
export function trackRealNameClick(source: RealNameSource) {
  AnalyticsService.trackEvent('merchant_real_name_click', { mch_source: source, mch_source_name: realNameSources[source] })
}

/** A tap on one of the ways to publish a project. */
export function trackPublishClick(source: PublishSource) {
  AnalyticsService.trackEvent('merchant_publish_click', { mch_source: source, mch_source_name: publishSources[source] })
}

/** A new project has been sent. In this event the floating button has no name of its own. */
export function trackPublishSubmit(source: PublishSource | undefined, category: { id: string, name: string }) {
  const name = source && source !== 'tab_fab' ? publishSources[source] : source
  AnalyticsService.trackEvent('merchant_publish_submit', {
    mch_source: source ?? '', mch_source_name: name ?? '', mch_category_id: category.id, mch_category_name: category.name,
  })
}
