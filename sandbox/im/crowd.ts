/*
 * Fills an `ImCloud` with invented talk: one message each from many accounts, a timed stream from
 * a hundred of them, or a long exchange between two. Texts, names and speakers follow from a
 * running index, so that apart from the clock each run gives the same. It all goes through
 * `im.send`, which numbers the messages and tells phones as usual.
 */
import type { ImCloud } from './im-cloud'
import { read } from './written-line'

const FIRST_ID = 900_001
const MINUTE = 60
const GAP = 20 * MINUTE
const families = '陈林黄张李王吴刘蔡杨许郑谢郭洪曾邱廖赖周'
const given = [
  '一帆', '雨桐', '子墨', '晓晴', '思远', '佳怡', '文博', '若溪', '浩然', '可欣', '俊杰', '梦瑶', '天宇', '诗涵', '明轩', '静雯', '小北', '安然', '乐乐', '知夏',
]
const lines = ['你好，请问还招人吗？', '周末两天都可以来', '好的，谢谢', '请问地址在哪里？', '已经到门口了', '可以先试一天吗', '收到，明天见', '工资是日结吗？']

/** Many people who have written to one account, to see how the app copes. */
export function sendCrowd(im: ImCloud, to: string, size = 2000) {
  const now = Math.floor(Date.now() / 1000)
  for (let index = 0; index < size; index++) {
    // Each is dated 20 minutes before the one sent just before it, so member 0 tops the list and
    // 2000 members reach back nearly 28 days.
    im.send(memberOf(im, to, index), to, lines[index % lines.length]!, {}, { timestamp: now - index * GAP })
  }
}

/** The first hundred of them all talk at once. */
export function sendFlood(im: ImCloud, to: string, perSecond = 100, seconds = 10) {
  let sent = 0
  const timer = setInterval(() => {
    // 37 shares no divisor with 100, so a hundred sends in a row reach a hundred members: 0, 37,
    // 74, 11 and so on.
    im.send(memberOf(im, to, sent * 37 % 100), to, `${lines[sent % lines.length]}（${sent + 1}）`)
    if (++sent === perSecond * seconds) clearInterval(timer)
  }, 1000 / perSecond)
}

const phrases = [
  ...lines, '好', '👍', '嗯嗯', '稍等，我看一下排班',
  '明天上午九点在东门集合，先签到，再领工服和胸牌。上午主要是布置展台，中午有盒饭，下午开放以后轮流站台，每两个小时换一次班，六点收工。如果路上堵车，提前在这里说一声就行。',
  '/sandbox/cover/coffee-4-900x1200.png', '可以的，不用带东西↩周末两天都可以来', '到了给我发消息，我出来接你',
]

/** A long conversation of two people, up to now. */
export function sendTalk(im: ImCloud, from: string, to: string, size = 10_000) {
  const now = Math.floor(Date.now() / 1000)
  const start = Math.max(im.account(from).conversation(to)?.lastMessage?.timestamp ?? 0, now - size * MINUTE)
  for (let index = 0; index < size; index++) {
    // The remainders run 0, 2, 4, 1, 3, so `to` writes two messages of every five.
    const isAnswer = index * 7 % 5 < 2
    const { content, quote } = read(phrases[index * 11 % phrases.length]!)
    const timestamp = Math.floor(start + (now - start) * (index + 1) / size)
    im.send(isAnswer ? to : from, isAnswer ? from : to, content, { cloudCustomData: quote && JSON.stringify({ quote }) }, { timestamp })
  }
}

/** Publishers write to users, and the other way round. */
function memberOf(im: ImCloud, to: string, index: number) {
  const id = FIRST_ID + index
  const account = `${to.startsWith('mch_') ? 'app' : 'mch'}_${id}`
  im.setProfile(account, {
    nickName: families[index % families.length]! + given[Math.floor(index / families.length) % given.length]!,
    faceUrl: `/sandbox/avatar/${id}.png`,
  })
  return account
}
