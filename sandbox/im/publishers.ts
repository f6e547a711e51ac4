import type { Project } from '../projects/project'
import type { World } from '../world'

const THINKING = 1200
const WRITING = 60          // a character

/** What a question is about, and what somebody who offers work says to it. */
const answers: [RegExp, (project?: Project) => string][] = [
  [/多少钱|工资|薪|报酬|价格|怎么算/, project => project ? `${project.displayPrice} 元/${project.displayPriceUnit}，${project.tags[0]}` : '按页面上写的价格，当天结清'],
  [/结算|日结|到账|押金/, () => '做完当天核对好就结，走平台，不收押金'],
  [/哪里|在哪|地址|位置|多远|地铁/, () => '离地铁口走路五分钟，定位晚点发你'],
  [/经验|没做过|新手|不会|学/, () => '没经验也没关系，第一次会有人带着做'],
  [/几点|什么时候|时间|周[一二三四五六日末]|今天|明天|后天/, () => '时间可以商量，你哪天方便？'],
  [/谢|好的|好呀|好嘞|没问题|收到/, () => '好的，那到时候见！'],
  [/[?？吗]/, () => '可以的，来之前跟我说一声就行'],
  [/你好|您好|在/, project => project ? `你好，「${project.title}」还在招，你哪天方便？` : '你好，在的'],
]
const otherwise = ['收到，我看一下安排，稍后回复你', '明白，有消息第一时间告诉你']

/** Publishers whom nobody plays in a window answer the users who write to them. */
export function playPublishers(world: World) {
  const { im } = world
  const writing = new Map<string, ReturnType<typeof setTimeout>>()
  im.onWritten = ({ sender, userID: receiver, text, cloudCustomData, seq }) => {
    if (!sender.startsWith('app_') || !receiver.startsWith('mch_') || !text) return
    const project = world.projects.find(/"projectId":"?(\w+)/.exec(cloudCustomData)?.[1] ?? '')
    const answer = answers.find(([question]) => question.test(text))?.[1](project) ?? otherwise[seq % otherwise.length]!
    clearTimeout(writing.get(sender + receiver))
    writing.set(sender + receiver, setTimeout(() => {
      if (!im.account(receiver).phones.size) im.send(receiver, sender, answer, { cloudCustomData })
    }, THINKING + answer.length * WRITING).unref())
  }
}
