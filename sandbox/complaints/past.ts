/*
 * Turns two hand-written tables of cases into the complaints with which the sandbox begins. The
 * tables name statuses and writers by key, projects by id or title, and times as ages in hours;
 * `pastComplaints` joins both, sorts them and resolves all that into codes, objects, timestamps
 * and ids. `Complaints` numbers a new complaint from the first entry of its list, so the result
 * has to be non-empty, with the highest id in front.
 */
import type { SeededPeople } from '../people/seed'
import type { Projects } from '../projects/projects'
import { Status, Writer, type Complaint } from './complaints'

/** A complaint and what has been said about it since. */
interface Case {
  /** The job in the project's title, or its id. */
  about: string | number
  /** How long ago it was filed. */
  hours: number
  status: keyof typeof Status
  text: string
  images?: readonly string[]
  /**
   * Oldest first, as each is dated an hour after the one before. Whatever follows the text is an
   * image.
   */
  replies?: readonly (readonly [keyof typeof Writer, text: string, ...images: string[]])[]
}

/** 小满 is not happy with everybody. */
const ofUser: readonly Case[] = [
  {
    about: 1001, hours: 2, status: 'waiting', images: ['/sandbox/cover/shop-21-900x1200.png'],
    text: '约好周六下午三点到店里，到了以后大门关着，打电话也没有人接，白跑了一趟。',
  },
  {
    about: '奶茶店店员', hours: 20, status: 'answered', text: '说好试工半天有报酬，做完却说试工不算工钱。',
    replies: [['merchant', '很抱歉，是新来的店长没有交代清楚。半天的报酬 60 元已经补给您，请查收。', '/sandbox/cover/coffee-31-900x1200.png']],
  },
  {
    about: '有声书配音', hours: 75, status: 'atPlatform', text: '交稿以后一直让我重录，前后录了六遍，到现在还没有结算。', images: ['/sandbox/cover/mic-4-1200x900.png', '/sandbox/cover/mic-9-900x1200.png'],
    replies: [
      ['merchant', '稿件没有达到约定的要求，所以请您修改。'],
      ['user', '要求是每次临时加的，聊天记录里都有。', '/sandbox/cover/laptop-6-900x1200.png'],
      ['platform', '平台已介入。请双方在 48 小时内补充约定报酬和要求的聊天记录，我们会据此判断。'],
    ],
  },
  {
    about: '展会礼仪接待', hours: 400, status: 'finished', text: '报名后被要求先交 200 元服装押金。',
    replies: [['merchant', '押金已经全部退还，以后也不会再收。'], ['platform', '平台禁止以任何名义向求职者收费，已对该商家作出警告。感谢您的反馈。']],
  },
]

/** 阿泽 has disappointed a few people, one after the other. */
const ofApplicants: readonly Case[] = [
  { about: 1002, hours: 5, status: 'waiting', text: '页面上写每次 40 元，见面以后说只给 25 元，和发布的不一样。' },
  {
    about: 1006, hours: 9, status: 'waiting', images: ['/sandbox/cover/parcel-2-1200x900.png', '/sandbox/cover/parcel-5-900x1200.png', '/sandbox/cover/parcel-8-900x900.png', '/sandbox/cover/parcel-11-900x900.png', '/sandbox/cover/parcel-14-900x900.png'],
    text: '写的是有电梯，到了才知道电梯正在维修，四十多箱书全靠走楼梯搬上六楼。中途提出加一点报酬，说「都是朋友帮忙」就过去了。希望以后能把情况提前说清楚，也希望这次能补上差额。',
  },
  {
    about: 1005, hours: 16, status: 'answered', text: '我已经到球馆了才说临时有事不来，来回一个半小时。',
    replies: [['merchant', '真的对不起，那天突然加班。车费和一小时的陪练费已经转给你了。']],
  },
  {
    about: 1003, hours: 21, status: 'answered', text: '浇了一周的水，照片每次都发了，还没有结算。', images: ['/sandbox/cover/clean-3-900x1200.png'],
    replies: [['merchant', '出差忘记了，刚刚结清，谢谢你把绣球照顾得这么好。']],
  },
  {
    about: 1004, hours: 52, status: 'atPlatform', text: '清点到下午两点说今天就到这里，只肯按半天算。',
    replies: [
      ['merchant', '当天确实只做了半天。'], ['user', '项目上写的是 150 元一天，没有提过半天。'],
      ['platform', '平台已介入，请商家补充当天的约定。'],
    ],
  },
  {
    about: 1001, hours: 70, status: 'atPlatform', text: '到店以后才说先要无偿实习三天。',
    replies: [['merchant', '实习期间包午饭。'], ['platform', '平台已介入，正在核实。']],
  },
  { about: 1002, hours: 130, status: 'finished', text: '地址给错了小区，找了四十分钟。', replies: [['merchant', '抱歉，门牌号少写了一位，已经改好。'], ['user', '没关系，解决了就好。']] },
  { about: 1005, hours: 190, status: 'finished', text: '说是初学陪练，到了才知道要教四个人。', replies: [['merchant', '已经按四个人的课时补了差额。']] },
  { about: 1006, hours: 260, status: 'finished', text: '搬完才发现手套和推车都要自己准备。', replies: [['merchant', '下次一定提前准备好。']] },
  { about: 1003, hours: 330, status: 'finished', text: '描述里是二十盆，实际有六十多盆。', replies: [['merchant', '花买多了……报酬已经改成 50 元一次。']] },
  { about: 1004, hours: 420, status: 'finished', text: '联系不上发布的人，消息三天没有回。', replies: [['platform', '经核实，商家已恢复联系。']] },
  { about: 1001, hours: 510, status: 'finished', text: '工作时间和页面上写的不一致。', replies: [['merchant', '页面已经更正。']] },
]

/**
 * Ids run down from this plus the number of cases: with 16 cases the newest gets 30_017 and the
 * oldest 30_002, and the next one filed becomes 30_018.
 */
const FIRST_ID = 30_001
const HOUR = 3_600_000

/** What people had complained of when the sandbox started, the newest first. */
export function pastComplaints(projects: Projects, { me, applicants }: SeededPeople): Complaint[] {
  // Read once, so that all ages count from the same moment.
  const now = Date.now()
  // A number is looked up among all projects. A text must be part of the title of an earlier
  // project that the user has talked about, so it suits only the cases of `ofUser`. A missing id
  // would leave a complaint without its project, and a missing title would throw here.
  const projectOf = (about: string | number) => typeof about === 'number'
    ? projects.all.find(({ id }) => id === about)!
    : projects.earlier.talked.find(({ person, project }) => person === me && project.title.includes(about))!.project
  // Applicants are matched by position, so there must be at least as many of them as cases in
  // `ofApplicants`, which has twelve.
  const cases = [...ofUser.map(made => ({ ...made, person: me })), ...ofApplicants.map((made, index) => ({ ...made, person: applicants[index]! }))]
  // Fewest hours first means newest first. Replies are dated `hours - index - 1` hours ago: the
  // case of 75 hours has its three at 74, 73 and 72. With more replies than hours, the last would
  // lie in the future.
  return cases.sort((a, b) => a.hours - b.hours).map(({ about, hours, status, images = [], replies = [], ...made }, index) => ({
    ...made,
    id: FIRST_ID + cases.length - index,
    project: projectOf(about),
    images,
    time: now - hours * HOUR,
    status: Status[status],
    replies: replies.map(([writer, text, ...images], index) => ({ writer: Writer[writer], text, images, time: now - (hours - index - 1) * HOUR })),
  }))
}
