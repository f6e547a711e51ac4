/*
 * Builds the menu lists and advert slots of the configuration, grouped by place. A list entry
 * starts from a category and gets the same defaults, which its caller can override.
 */
import { categories, type Category } from './categories'

/**
 * `more` is spread last, so it can replace a default, as `needLogin: 1` does, or add keys such as
 * `identifier` and `adConfig`. Of the category just these four fields are read, so `has` stays out
 * of the result, and without a motif no picture path is built.
 */
const entry = ({ id, name, maxScore, motif }: Category, more: object = {}) => ({
  id, name, maxScore, logo: motif && `/sandbox/logo/${motif}.png`, needLogin: 0, status: 1, ...more,
})
const ad = (adType: 'feed' | 'banner', adId: string) => ({ adConfig: { adType, adId } })

/** The configuration's menus, by where they stand. */
export const menus = (origin: string) => ({
  home_tab: [
    entry(categories.discover, { identifier: 'home_discover', ...ad('feed', 'discover') }),
    entry(categories.hot, { identifier: 'home_hot', ...ad('banner', 'hot') }),
    ...[categories.online, categories.daily, categories.shops, categories.events].map(category => entry(category)),
  ],
  home_kingkong: [
    ...[categories.errands, categories.teaching, categories.pictures, categories.words, categories.home, categories.ventures]
      .map(category => entry(category)),
    entry(categories.suited, { needLogin: 1 }),
    entry({ id: 209, name: '兼职攻略', has: () => false, motif: 'compass' }, { linkUrl: `${origin}/h5/guide?showBar=true` }),
    entry(categories.trial),
  ],
  home_rec_popup: [entry(categories.welcome)],
  detail_tab: [categories.similar, categories.wellPaid, categories.flexible].map(category => entry(category)),
  detail_rec_popup: [entry(categories.next)],
  detail_ad: [{ id: 401, name: '广告', ...ad('feed', 'detail') }],
  profile_ad: [{ id: 402, name: '广告', ...ad('feed', 'profile') }],
})
