/*
 * Sample projects for trying the sandbox, each a partial `Project` with a title, an employer and a
 * note of what it demonstrates. An entry sets just the fields that bring out its own behaviour,
 * such as `slideApplyEnabled: 1` or `ageMin: 18, ageMax: 22`, so code that reads this table can't
 * count on the other fields being there. The keys double as the names by which trials are asked
 * for, so renaming one changes `TrialName` as well.
 */
import type { Contact, Project } from './project'

/**
 * The four contacts are shared objects: `trials.wechat` and `trials.contacts` list the very same
 * one. Changing it in place would show in both.
 */
const wechat: Contact = { contactType: 'wechat', contactValue: 'huayi_xiaozhan', remark: '添加时请注明来意' }
const qq: Contact = { contactType: 'qq', contactValue: '100200300', remark: '' }
const phone: Contact = { contactType: 'phone', contactValue: '02100000000', remark: '上午十点到晚上八点' }
/**
 * The picture is a path without a host; `contactsOf` puts the origin of the request before it.
 */
const qrcode: Contact = { contactType: 'qrcode', contactValue: '/sandbox/qrcode/huayi_xiaozhan.svg', remark: '' }

/** Who offers it, and what it is there for. */
export type Trial = Partial<Project> & { title: string, employer: string, shows: string }

/** Projects that each show one thing: `world.projects.trial.full` in a test, the quick entry 试用 in a person's hands. */
export const trials = {
  wechat: { title: '花店开业帮手', employer: '北巷花店', shows: '微信联系', applyRedirectMethod: 1, contacts: [wechat] },
  qq: { title: '游戏社群管理员', employer: '响应力科技', shows: 'QQ 联系', applyRedirectMethod: 1, contacts: [qq] },
  phone: { title: '社区食堂打餐员', employer: '四季餐厅', shows: '电话联系', applyRedirectMethod: 1, contacts: [phone] },
  qrcode: { title: '读书会主持人', employer: '山月书屋', shows: '扫码联系', applyRedirectMethod: 1, contacts: [qrcode] },
  contacts: { title: '露营地管理员', employer: '慢跑俱乐部', shows: '多种联系方式', applyRedirectMethod: 1, contacts: [wechat, qq, phone, qrcode] },
  chatFirst: { title: '旧物改造助手', employer: '好看研究所', displayPriceUnit: '天', shows: '聊天后挽留', applyRedirectMethod: 2 },
  chat: { title: '社区图书角管理员', employer: '山月书屋', shows: '直接聊天', applyRedirectMethod: 3 },
  direct: { title: '周末市集收银员', employer: '青禾生活超市', shows: '一键报名', directSignupEnabled: 1 },
  slide: { title: '滑板店店员', employer: '街区球馆', shows: '滑动报名', slideApplyEnabled: 1 },
  women: { title: '女装试衣模特', employer: '一帧工作室', shows: '仅限女性', genderRequirement: '女' },
  men: { title: '男装试衣模特', employer: '一帧工作室', shows: '仅限男性', genderRequirement: '男' },
  young: { title: '校园市场调研员', employer: '微光数据', shows: '年龄限制', ageMin: 18, ageMax: 22 },
  paid: { title: '剧本杀主持人', employer: '集合啦青年社', shows: '报名需验证支付', needPaymentVerify: 1, paymentVerifyAmount: 100 },
  banner: { title: '宠物用品试用员', employer: '四只脚宠物店', shows: '发布者横幅', itemUsage: { type: 1, label: '有活要找人做？发布项目，当天就有人报名' } },
  picture: { title: '城市漫步领队', employer: '集合啦青年社', shows: '长图详情', jumpType: 2 },
  webPage: { title: '天文馆讲解员', employer: '南山书房', shows: '网页详情', jumpType: 3 },
  profile: { title: '亲子活动陪玩', employer: '安心家政', shows: '需完善资料', publishType: 2 },
  rejected: { title: '旧书店编目员', employer: '山月书屋', shows: '曾被婉拒', failMessage: '发布者已选择其他人，可以再次报名' },
  full: { title: '综艺录制观众', employer: '星幕活动策划', shows: '名额已满', refusal: '名额已满' },
  closed: { title: '婚礼摄影助理', employer: '晴天跟拍', shows: '停止招募', refusal: '该项目已停止招募' },
  gone: { title: '托管班生活老师', employer: '博雅托管', shows: '已下架', gone: true },
  task: { title: '门店照片采集员', employer: '微光数据', shows: '离开前确认任务', sendImageCompletionCount: 2, sendSoftwareCompletionCount: 1 },
  banned: { title: '旧杂志整理员', employer: '山月书屋', shows: '商家已封禁' },
} satisfies Record<string, Trial>

/**
 * `satisfies` checks the entries without widening the keys, so this is a union of the exact names.
 * With an annotation as `Record<string, Trial>` it would be plain `string`.
 */
export type TrialName = keyof typeof trials
