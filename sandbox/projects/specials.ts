/*
 * Builds the projects that are written by hand rather than generated: the neighbour's, the trials
 * that show one feature apiece, and today's listings. All three start from the defaults of `plain`
 * and lay their own details over them. `Projects` sorts the first two kinds in among the generated
 * ones, but keeps today's out of its lists and finds them by id alone. Ids and scores are
 * therefore chosen so as not to collide with the generated ones, which begin at id 1101.
 */
import type { Person } from '../people/people'
import type { SeededPeople } from '../people/seed'
import { Status, type Project } from './project'
import { trades, type Trade } from './trades'
import { trials, type Trial, type TrialName } from './trials'

/** The app's own listings for 今日兼职, with what they are about, and their publishers in turn. */
const todays = [
  ['咖啡制作师兼职', '餐饮'], ['奶茶店店员（日结）', '餐饮'], ['超市促销员', '零售'], ['传单派发/地推', '活动'], ['快递分拣员', '配送'], ['餐厅服务员', '餐饮'],
  ['活动现场布置', '活动'], ['展会礼仪接待', '活动'], ['仓库打包员', '配送'], ['外卖骑手（临时）', '配送'], ['电话客服（半天班）', '客服'], ['商场导购员', '零售'],
  ['搬运工/装卸工', '配送'], ['停车场引导员', '活动'], ['家政保洁（钟点工）', '家政'],
] as const
/**
 * Taken in turn by index: with six names, the seventh listing goes back to the first. Each must be
 * the nickname of a seeded business, since the lookup has no fallback.
 */
const todaysEmployers = ['星河会展', '巷口市集', '青禾生活超市', '四季餐厅', '快马物流', '橙子百货']

/** What 阿泽 publishes: two windows can talk to each other about them. The first is project 1001, which everybody looks at. */
const neighbourly: (Partial<Omit<Project, 'trade'>> & { title: string, trade: string })[] = [
  {
    title: '周末书店店员', trade: '零售', displayPrice: '22元', displayPriceUnit: '小时', viewers: 9999, deductionType: 2,
    description: '巷子里的小书店，周末两天需要一位爱看书的朋友帮忙。\n整理书架、登记新书、给读者冲杯茶，闲时可以看书。',
  },
  {
    title: '猫咪临时保姆', trade: '宠物', displayPrice: '40元', displayPriceUnit: '次',
    description: '我出差三天，两只猫需要有人上门添粮换水。\n它们怕生但不抓人，陪玩十分钟就会翻肚皮。',
    contacts: [{ contactType: 'phone', contactValue: '13900139000', remark: '晚上八点前都可以打给我' }],
  },
  {
    title: '阳台花园浇水员', trade: '家政', displayPrice: '20元', displayPriceUnit: '次',
    description: '隔天浇一次水，二十来盆，水壶和说明都贴在门口。',
    contacts: [{ contactType: 'qrcode', contactValue: '/sandbox/qrcode/aze_garden.png', remark: '扫码加我微信' }],
  },
  {
    title: '旧相机清点助手', trade: '摄影', displayPrice: '150元', displayPriceUnit: '天',
    description: '帮忙给一百多台老相机拍照、登记型号，轻拿轻放。', deductionType: 1, currentLimiting: 1,
  },
  {
    title: '羽毛球陪练（初学）', trade: '运动', displayPrice: '60元', displayPriceUnit: '小时',
    description: '刚学三个月，想找人每周陪打两次，场地费我来出。', deductionType: 4,
  },
  {
    title: '搬家帮手', trade: '配送', displayPrice: '200元', displayPriceUnit: '天',
    description: '两居室搬到隔壁小区，有电梯，主要是书和花盆。',
  },
  {
    id: 1051, title: '生日会气球布置', trade: '活动', status: Status.waiting, deductionType: 1,
    description: '周六上午来客厅布置气球和彩带，材料都买好了。',
  },
  {
    id: 1052, title: '老照片数字化', trade: '数据', status: Status.manualReview, deductionType: 1,
    description: '两本相册，用扫描仪扫成电子版，按年份命名。',
  },
  {
    id: 1053, title: '夏日西瓜摊帮手', trade: '零售', status: Status.delisted, deductionType: 1,
    description: '傍晚在小区门口卖西瓜，帮忙切瓜和收款。',
  },
  {
    id: 1054, title: '周末吉他陪练', trade: '家教', status: Status.paused, deductionType: 3,
    description: '弹唱入门，每周日下午一小时，和弦图谱我来准备。',
  },
  {
    id: 1055, title: '旧家具翻新助手', trade: '家政', status: Status.paused, deductionType: 4,
    description: '给两把旧椅子打磨上漆，工具和口罩都有。',
  },
  {
    id: 1056, title: '代写毕业论文', trade: '写作', status: Status.refused, deductionType: 1, auditRemark: '项目内容涉及学术不端，请修改后重新提交',
    description: '找人帮忙写一篇论文。',
  },
]

/**
 * Trials count up from here in the order of `trials`, so one inserted in the middle shifts the ids
 * after it. The neighbour's fixed ids start at 1051, which leaves room for forty.
 */
const FIRST_TRIAL = 1011

/** The projects that somebody counts on. */
export function seedSpecials({ businesses, neighbour, banned }: SeededPeople) {
  const tradeOf = (name: string) => trades.find(trade => trade.name === name)!
  const business = (name: string) => businesses.find(({ nickname }) => nickname === name)!
  // A complete, active project with nothing special about it. Pay and unit come from the first job
  // of the trade, whose third and fourth places hold them.
  const plain = (id: number | string, title: string, publisher: Person, trade: Trade): Project => ({
    id, trade, title, publisher,
    status: Status.active,
    description: '',
    tags: ['日结', '不限经验'],
    displayPrice: `${trade.jobs[0]![2]}元`,
    displayPriceUnit: trade.jobs[0]![3],
    coverUrls: [`/sandbox/cover/${trade.motif}-${id}-400x400.png`],
    images: [],
    deductionType: 3,
    applyRedirectMethod: 3,
    contacts: [],
    score: 0,
    viewers: 320,
  })

  // `trade` is taken out because it is a mere name here and would overwrite the trade that `plain`
  // has looked up. Projects without an id of their own get 1001 to 1006 by position, so new ones
  // of that kind belong before those with an id. Scores run 600001, 580001 and so on; generated
  // scores are multiples of 300, so none of these ties with them.
  const ofNeighbour = neighbourly.map(({ trade, ...details }, index): Project => ({
    ...plain(details.id ?? 1001 + index, details.title, neighbour, tradeOf(trade)), ...details, score: 600_001 - index * 20_000,
  }))
  const ofTrials = Object.entries<Trial>(trials).map(([name, { shows, employer, ...details }], index): [string, Project] => {
    const publisher = business(employer)
    // The trade follows from the employer's business, so a trial need not name one.
    const trade = trades.find(({ motif }) => motif === publisher.business)!
    return [name, {
      ...plain(FIRST_TRIAL + index, details.title, publisher, trade),
      description: `用来试一试「${shows}」的项目。`, tags: [shows], score: 1000 - index, trial: true, ...details,
    }]
  })
  // Their ids are text such as `today_0`. `Projects.add` takes the highest id in `all` as a
  // number, and one of these among them would turn it into NaN.
  const today = todays.map(([title, trade], index): Project => ({
    ...plain(`today_${index}`, title, business(todaysEmployers[index % todaysEmployers.length]!), tradeOf(trade)),
    description: '今天就能开工，下班当场结算。\n报名后请保持电话畅通。', viewers: 0,
  }))
  const trial = Object.fromEntries(ofTrials) as Record<TrialName, Project>
  // The other publishers are looked up by employer name, so this one is replaced afterwards; its
  // trade and cover remain those of the employer named in the trial.
  trial.banned.publisher = banned
  return { ofNeighbour, trial, today }
}
