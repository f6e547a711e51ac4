/** What other people pay for, in yuan, and in whose field it lies. */
const kinds: readonly [title: string, category: string, price: number, motif: string][] = [
  ['注册体验并完成首次登录', '应用体验', 1.5, 'target'], ['填写三分钟消费习惯问卷', '问卷调查', .8, 'compass'], ['关注账号并留言互动', '互动传播', .5, 'mic'],
  ['体验新款小游戏到第五关', '游戏试玩', 6.8, 'laptop'], ['给餐厅菜单拍三张照片', '线下采集', 12, 'coffee'], ['校对一页产品说明', '文字处理', 3.6, 'book'],
  ['录制二十句普通话语音', '数据采集', 8, 'mic'], ['核对门店营业时间', '线下采集', 5, 'shop'], ['给短视频配一个标题', '文字处理', 1.2, 'camera'], ['试用会员七天并写感受', '应用体验', 9.9, 'flask'],
]
const issuers = ['小鹿优品', '拾光工作室', '青禾调研', '橙子互动', '云上数据', '慢慢生活']
const FIRST_ID = 80_001
const COUNT = 150

export interface Bounty {
  id: number
  title: string
  category: string
  /** In yuan. */
  price: number
  picture: string
  issuer: number
  /** How many have been paid, and how many more can be. */
  paid: number
  places: number
  isFast: boolean
  hasDeposit: boolean
  isOnTop: boolean
}

/** The money-making tasks, those on top first. */
export const bounties: readonly Bounty[] = Array.from({ length: COUNT }, (_, index): Bounty => {
  const [title, category, price, motif] = kinds[index % kinds.length]!
  const round = Math.floor(index / kinds.length)
  return {
    id: FIRST_ID + index, title: round ? `${title}（第${round + 1}期）` : title, category, price: Math.round(price * (10 + round) * 10) / 100, issuer: index % issuers.length,
    picture: `${motif}-${index + 1}`, paid: index * 7919 % 2400, places: 5 + index * 104_729 % 500, isFast: index % 3 === 0, hasDeposit: index % 4 < 2, isOnTop: index < 3,
  }
})

/** The tabs, by the number that they are asked for with. */
const groups: Record<number, [label: string, has: (bounty: Bounty) => boolean]> = {
  1: ['综合', () => true],
  2: ['简单易做', ({ price }) => price < 2],
  3: ['高价任务', ({ price }) => price >= 8],
  4: ['极速快审', ({ isFast }) => isFast],
}
export const taskGroups = Object.entries(groups).map(([value, [label]]) => ({ value: Number(value), name: `group_${value}`, desction: label }))
export const bountiesIn = (group: number) => bounties.filter(groups[group]?.[1] ?? (() => false))

/** Most open under the address that the reward home gives for all; every fifth has a page of its own, and one lies on another server. */
export function bountyShown({ id, title, category, price, picture, issuer, paid, places, isFast, hasDeposit, isOnTop }: Bounty, origin: string) {
  const own = `${id === FIRST_ID + 5 ? elsewhere(origin) : origin}/h5/bounty?id=${id}&showBar=true`
  return {
    id, name: title, title, unitPrice: price.toFixed(2), unitPricePenny: Math.round(price * 100), settledQuantity: paid, surplusQuantity: places,
    quickAudit: isFast ? 1 : 0, quickAuditLimitTime: isFast ? 30 : 0, issuerId: 900 + issuer, nickName: issuers[issuer], categoryName: category,
    headImg: `${origin}/sandbox/cover/${picture}-200x200.png`, vipLv: issuer % 3, hasSecurityDeposit: hasDeposit ? 1 : 0, hasTop: isOnTop ? 1 : 0, isAdvanced: 0, isUnaudited: false,
    detailUrl: id % 5 === 1 ? own : null,
  }
}

/** This computer under another of its names, which makes it a stranger for the app. */
const elsewhere = (origin: string) => origin.includes('localhost') ? origin.replace('localhost', '127.0.0.1') : origin.replace(/\/\/[^:/]+/, '//localhost')
