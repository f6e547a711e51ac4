import { trades } from '../projects/trades'
import type { Person } from './people'

const nicknames = [
  'Coco', '南山', '一只早睡的小熊猫', '青柠', '爱吃火锅的老陈不加班', '晚风🌙', '可乐加冰', '麦兜', '橘子汽水', '木木', '周末去爬山', '阿宁', 'Leo', '小鹿',
  '不吃香菜', '七月', '豆包', '海盐', '在路上', '糯米团子', '北北', '一粒米',
]
const NEWCOMERS = 4

/** 小满 looks for work, and 阿泽 next door has some. */
export function seedPeople(add: (phone: string, details: Partial<Person>) => Person) {
  const me = add('13800138000', { password: 'abc123', nickname: '小满', name: '林小满', sex: 2, birthDate: '1998-05-21' })
  const neighbour = add('13900139000', { password: 'abc123', nickname: '阿泽', name: '周泽', sex: 1, birthDate: '1995-11-02' })
  const others = nicknames.map((nickname, index) => add(`136001360${String(index).padStart(2, '0')}`, { nickname }))
  const businesses = trades.flatMap(({ employers, motif }) => employers.map(nickname => ({ nickname, business: motif })))
    .map((details, index) => add(`158001580${String(index).padStart(2, '0')}`, details))
  return {
    me, neighbour, businesses,
    /** They have applied to many projects. The newcomers before them have no past, so that tests can begin one. */
    applicants: others.slice(NEWCOMERS),
    /** Shut out as a publisher. */
    banned: others.at(-1)!,
  }
}
export type SeededPeople = ReturnType<typeof seedPeople>
