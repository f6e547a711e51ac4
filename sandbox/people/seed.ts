import { trades } from '../projects/trades'
import type { Person } from './people'

/** They have no past and have told nothing about themselves, so that tests can begin it. */
const newcomers = ['Coco', '南山', '一只早睡的小熊猫', '青柠']

/** They have applied to many projects. */
const applicants: readonly [nickname: string, sex: 1 | 2, birthDate: string][] = [
  ['爱吃火锅的老陈不加班', 1, '1988-03-14'], ['晚风🌙', 2, '1999-09-02'], ['可乐加冰', 1, '2001-07-19'], ['麦兜', 1, '1996-12-08'],
  ['橘子汽水', 2, '2002-04-25'], ['木木', 1, '1993-10-11'], ['周末去爬山', 1, '1990-06-30'], ['阿宁', 2, '1997-01-17'], ['Leo', 1, '2000-08-05'],
  ['小鹿', 2, '2003-02-21'], ['不吃香菜', 1, '1995-05-09'], ['七月', 2, '1998-07-07'], ['豆包', 2, '2004-11-28'], ['海盐', 1, '1994-04-03'],
  ['在路上', 1, '1986-09-23'], ['糯米团子', 2, '2001-12-16'], ['北北', 2, '1992-08-31'], ['一粒米', 1, '1989-02-12'],
]

/** They look for work as well, and nobody has heard of them yet. */
const strangers = [
  '早起的鸟', '阿茶', '南瓜粥', '小林同学', '云朵面包', '不是熊猫', '暖阳', '一路向北', '柚子茶', '半夏', '老周', '清风', '小雨点', '橙子皮', '阿福', '青团', '麦浪', '北极星',
  '小鱼干', '栗子', '山野', '阿楠', '雪碧', '三月', '白露', '冬瓜汤', '知了', '小石头', '木槿', '海鸥', '豆沙包', '远山', '阿布', '晨曦', '薄荷糖', '番茄炒蛋', '夏至', '小北', '橡皮擦', '星期八',
]

/** 小满 looks for work, and 阿泽 next door has some. */
export function seedPeople(add: (phone: string, details: Partial<Person>) => Person) {
  const me = add('13800138000', { password: 'abc123', nickname: '小满', name: '林小满', sex: 2, birthDate: '1998-05-21', identityTag: '自由职业', wechatId: 'xiaoman_work' })
  const neighbour = add('13900139000', { password: 'abc123', nickname: '阿泽', name: '周泽', sex: 1, birthDate: '1995-11-02' })
  const others = [...newcomers.map(nickname => ({ nickname })), ...applicants.map(([nickname, sex, birthDate]) => ({ nickname, sex, birthDate }))]
    .map((details, index) => add(`136001360${String(index).padStart(2, '0')}`, details))
  const businesses = trades.flatMap(({ jobs, motif }) => [...new Set(jobs.map(([employer]) => employer))].map(nickname => ({ nickname, business: motif })))
    .map((details, index) => add(`158001580${String(index).padStart(2, '0')}`, details))
  for (const [index, nickname] of strangers.entries()) {
    add(`135001350${String(index).padStart(2, '0')}`, { nickname, sex: index % 2 ? 1 : 2, birthDate: `${1985 + index * 7 % 20}-06-15` })
  }
  return {
    me, neighbour, businesses,
    applicants: others.slice(newcomers.length),
    /** Shut out as a publisher. */
    banned: others.at(-1)!,
  }
}
export type SeededPeople = ReturnType<typeof seedPeople>
