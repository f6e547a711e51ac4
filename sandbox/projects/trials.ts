import type { Contact, Project } from './project'

const wechat: Contact = { contactType: 'wechat', contactValue: 'huayi_xiaozhan', remark: '添加时请注明来意' }
const qq: Contact = { contactType: 'qq', contactValue: '100200300', remark: '' }
const phone: Contact = { contactType: 'phone', contactValue: '02100000000', remark: '上午十点到晚上八点' }
const qrcode: Contact = { contactType: 'qrcode', contactValue: '/sandbox/qrcode/huayi_xiaozhan.svg', remark: '' }

/** Its trade by name, and what it is there for. */
export type Trial = Partial<Omit<Project, 'trade'>> & { title: string, trade: string, shows: string }

/** Projects that each show one thing: `world.projects.trial.full` in a test, the quick entry 试用 in a person's hands. */
export const trials = {
  wechat: { title: '花店开业帮手', trade: '零售', shows: '微信联系', applyRedirectMethod: 1, contacts: [wechat] },
  qq: { title: '游戏社群管理员', trade: '客服', shows: 'QQ 联系', applyRedirectMethod: 1, contacts: [qq] },
  phone: { title: '社区食堂打餐员', trade: '餐饮', shows: '电话联系', applyRedirectMethod: 1, contacts: [phone] },
  qrcode: { title: '读书会主持人', trade: '写作', shows: '扫码联系', applyRedirectMethod: 1, contacts: [qrcode] },
  contacts: { title: '露营地管理员', trade: '运动', shows: '多种联系方式', applyRedirectMethod: 1, contacts: [wechat, qq, phone, qrcode] },
  chatFirst: { title: '旧物改造助手', trade: '设计', shows: '聊天后挽留', applyRedirectMethod: 2 },
  chat: { title: '社区图书角管理员', trade: '数据', shows: '直接聊天', applyRedirectMethod: 3 },
  direct: { title: '周末市集收银员', trade: '零售', shows: '一键报名', directSignupEnabled: 1 },
  slide: { title: '滑板店店员', trade: '运动', shows: '滑动报名', slideApplyEnabled: 1 },
  women: { title: '女装试衣模特', trade: '摄影', shows: '仅限女性', genderRequirement: '女' },
  men: { title: '男装试衣模特', trade: '摄影', shows: '仅限男性', genderRequirement: '男' },
  young: { title: '校园市场调研员', trade: '数据', shows: '年龄限制', ageMin: 18, ageMax: 22 },
  paid: { title: '剧本杀主持人', trade: '声音', shows: '报名需验证支付', needPaymentVerify: 1, paymentVerifyAmount: 1 },
  banner: { title: '宠物用品试用员', trade: '宠物', shows: '发布者横幅', itemUsage: { type: 1, label: '有活要找人做？发布项目，当天就有人报名' } },
  picture: { title: '城市漫步领队', trade: '活动', shows: '长图详情', jumpType: 2 },
  webPage: { title: '天文馆讲解员', trade: '家教', shows: '网页详情', jumpType: 3 },
  profile: { title: '亲子活动陪玩', trade: '家政', shows: '需完善资料', publishType: 2 },
  rejected: { title: '旧书店编目员', trade: '写作', shows: '曾被婉拒', failMessage: '发布者已选择其他人，可以再次报名' },
  full: { title: '跨年晚会观众', trade: '活动', shows: '名额已满', refusal: '名额已满' },
  closed: { title: '樱花季摄影助理', trade: '摄影', shows: '停止招募', refusal: '该项目已停止招募' },
  gone: { title: '夏令营生活老师', trade: '家教', shows: '已下架', gone: true },
  task: { title: '门店照片采集员', trade: '数据', shows: '离开前确认任务', sendImageCompletionCount: 2, sendSoftwareCompletionCount: 1 },
  banned: { title: '旧杂志整理员', trade: '写作', shows: '商家已封禁' },
} satisfies Record<string, Trial>

export type TrialName = keyof typeof trials
