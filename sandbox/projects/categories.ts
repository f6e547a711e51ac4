/*
 * Defines the lists into which projects fall, each as an id with a test. They may overlap: a
 * remote project tagged 日结 is in both online and daily. feedPage finds a category by its id but
 * compares some of them by identity, so it needs these very objects and not copies.
 */
import type { Project } from './project'

/**
 * The test sees the project alone, never the person; whoever reads a category with recommends set
 * has to check separately what suits them.
 */
export interface Category {
  id: number
  name: string
  has: (project: Project) => boolean
  /** Lists begin below this score; without one at the highest. */
  maxScore?: string
  /** Has only what suits the person. */
  recommends?: true
  /** Its logo for the quick entries. */
  motif?: string
}

const ofTrades = (...names: string[]) => (project: Project) => names.includes(project.trade.name)
/**
 * Compares whole tags, so a longer tag that merely contains this one does not count.
 */
const tagged = (tag: string) => (project: Project) => project.tags.includes(tag)
const every = () => true

/**
 * Ids must differ, since a lookup takes the first match. In wellPaid, parseInt reads only the
 * leading number of a price: "180-260" counts as 180 and stays out. "satisfies" checks each entry
 * yet keeps the keys known, so that categories.trial can be written elsewhere and a misspelt key
 * is an error.
 */
export const categories = {
  selected: { id: -1, name: '精选', has: every },
  discover: { id: 101, name: '发现', has: project => Number(project.id) % 3 === 0, maxScore: '800000' },
  hot: { id: 102, name: '热门', has: project => project.viewers > 7500 },
  online: { id: 103, name: '线上', has: ({ trade }) => trade.setting === 'remote' },
  daily: { id: 104, name: '日结', has: tagged('日结') },
  shops: { id: 105, name: '门店', has: ofTrades('餐饮', '零售') },
  events: { id: 106, name: '活动', has: ofTrades('活动', '运动') },

  errands: { id: 201, name: '配送跑腿', has: ofTrades('配送'), motif: 'parcel' },
  teaching: { id: 202, name: '家教陪练', has: ofTrades('家教'), motif: 'book' },
  pictures: { id: 203, name: '摄影设计', has: ofTrades('摄影', '设计'), motif: 'camera' },
  words: { id: 204, name: '写作录入', has: ofTrades('写作', '数据'), motif: 'pen' },
  home: { id: 205, name: '家政宠物', has: ofTrades('家政', '宠物'), motif: 'clean' },
  ventures: { id: 206, name: '合伙开店', has: ofTrades('合作'), motif: 'store' },
  suited: { id: 207, name: '为我匹配', has: tagged('长期稳定'), recommends: true, motif: 'target' },
  trial: { id: 208, name: '试用', has: ({ trial }) => Boolean(trial), motif: 'flask' },

  similar: { id: 301, name: '猜你喜欢', has: ({ viewers }) => viewers > 5000 },
  wellPaid: { id: 302, name: '高薪', has: ({ displayPrice, displayPriceUnit }) => displayPriceUnit === '天' && parseInt(displayPrice) >= 200 },
  flexible: { id: 303, name: '时间自由', has: ({ tags }) => tags.includes('时间自由') || tags.includes('时间灵活') },
  welcome: { id: 304, name: '首页推荐', has: tagged('不限经验'), recommends: true },
  next: { id: 305, name: '报名后推荐', has: ({ directSignupEnabled }) => directSignupEnabled === 1, recommends: true },
} satisfies Record<string, Category>
