import { payOf, type Project } from '../projects/project'

interface Answers {
  /** What messages are about, and what one says to them. A picture or a video stands under its kind, on a line of its own. */
  known: readonly [RegExp, string | ((project?: Project) => string)][]
  otherwise: readonly string[]
}

/** Who has added it already has it. */
export const asksForContact = /^(?!.*(已经?加|加[了过好])).*(微信|电话|手机号|号码|联系方式|加[你您]|qq)/is

export const ofPublishers: Answers = {
  known: [
    [/已经?加|加[了过好]/, '看到啦，已通过，有事随时找我'],
    [asksForContact, '可以呀，加我时说一下项目名'],
    [asksForContact, '再发你一次，加好了跟我说一声'],
    [/多少钱|工资|薪|报酬|价格|怎么算/, project => project && payOf(project) ? `${payOf(project)}，${project.tags[0]}` : '按页面上写的价格，做完就结'],
    [/结算|日结|到账|押金/, '做完核对好就结，走平台，不收押金'],
    [/哪里|在哪|地址|位置|多远|地铁/, '离地铁口走路五分钟，定位晚点发你'],
    [/经验|没做过|新手|不会|学/, '没经验也没关系，第一次会有人带着做'],
    [/怎么(工作|做|开始)|做(什么|些啥)|具体/, '不复杂，第一次我陪你过一遍'],
    [/几点|什么时候|时间|周[一二三四五六日末]|今天|明天|后天/, '时间可以商量，你哪天方便？'],
    [/谢|好的|好呀|好嘞|没问题|收到/, '好的，那到时候见！'],
    [/在吗|在不在|有人吗/, '在的，你说'],
    [/[?？吗]/, '可以的，来之前跟我说一声就行'],
    [/你好|您好|在/, project => project ? `你好，「${project.title}」还在招，你哪天方便？` : '你好，在的'],
    [/^图片$/m, '收到照片了，很清楚，谢谢！'],
    [/^视频$/m, '视频收到了，我看一下'],
  ],
  otherwise: ['收到，我看一下安排，稍后回复你', '明白，有消息第一时间告诉你'],
}

export const ofApplicants: Answers = {
  known: [
    [/工资|元|结算|日结|价格/, '这个价格可以的，做完当天结就好'],
    [/经验|做过|会做|会用|擅长/, '做过类似的，不熟的地方也愿意学'],
    [/地址|位置|地铁|路上|过来|门口/, '离我不远，坐地铁二十分钟就到'],
    [/哪天|几点|时间|方便|周[一二三四五六日末]|今天|明天|后天/, '周末两天都可以，平时下班后也行'],
    [/身份证|带上|带好|工服|穿/, '好的，我会准备好'],
    [/谢|好的|没问题|收到/, '好的，到时候见！'],
    [/在吗|在不在|有人吗/, '在的，您说'],
    [/[?？吗]/, '可以的，没问题'],
    [/你好|您好|在/, project => project ? `你好，我对「${project.title}」很感兴趣，还需要准备什么吗？` : '你好，我在'],
    [/^图片$/m, '照片看到了，谢谢！'],
    [/^视频$/m, '视频看完了，大概知道怎么做了'],
  ],
  otherwise: ['好的，我记下了', '明白，有变动我提前跟您说'],
}

/** Nobody says again what they have just `said`, unless they have nothing else to say. */
export function answerTo(text: string, { known, otherwise }: Answers, project: Project | undefined, said: readonly unknown[]) {
  const fitting = known.filter(([about]) => about.test(text)).map(([, answer]) => typeof answer === 'string' ? answer : answer(project))
  return [...fitting, ...otherwise].find(answer => !said.includes(answer)) ?? otherwise[0]!
}
