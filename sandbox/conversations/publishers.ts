import { ElemType } from '../../src/platform/sdks/im'
import { Status, Writer } from '../complaints/complaints'
import type { World } from '../world'
import { answerTo, asksForContact, ofApplicants, ofPublishers } from './answers'
import { attached, subjectIn, subjectOf, type Subject } from './subject'

const READING = 700
const THINKING = 1200
const WRITING = 60          // a character
const SOON = 2500
const CHECKING = 12_000

const kinds: Record<number, string> = { [ElemType.image]: '图片', [ElemType.video]: '视频' }

interface Answer {
  timer: ReturnType<typeof setTimeout>
  /** All that it answers to, a message a line. */
  heard: string
  /** What comes of it. */
  next?: () => void
}

/** What publishers answer to a complaint, and then to all that is added. */
const toComplaints = ['已收到您的投诉，我们正在核实，24 小时内给您答复。', '核实清楚了，是我们没有做好，很抱歉。差额今天会补给您。']

/** Publishers and applicants whom nobody plays in a window, on either side, answer whoever writes to them or complains, and exchange contacts. */
export function playPublishers(world: World) {
  const { im, contacts, complaints, people } = world
  /** They are being written, by who writes to whom. */
  const answers = new Map<string, Answer>()
  const later = (ms: number, act: () => void) => setTimeout(act, ms).unref()
  const personIn = (account: string) => people.find(({ id }) => account.endsWith(`_${id}`))
  const isPlayed = (account: string) => im.online.some(other => personIn(other) === personIn(account))

  /** Takes the place of an answer that is being written; what was to come of that one still comes. */
  function say(from: string, to: string, text: string, subject?: Subject, { heard = '', next }: Partial<Answer> = {}) {
    if (isPlayed(from)) return
    later(READING, () => im.account(from).markRead(to))
    const key = `${from} ${to}`
    const before = answers.get(key)
    clearTimeout(before?.timer)
    const answer: Answer = {
      heard,
      next: next ?? before?.next,
      timer: later(THINKING + text.length * WRITING, () => {
        answers.delete(key)
        if (isPlayed(from)) return
        im.send(from, to, text, attached(subject))
        if (answer.next) later(SOON, answer.next)
      }),
    }
    answers.set(key, answer)
  }

  im.onWritten = ({ sender, userID, elemType, text = kinds[elemType] ?? '', cloudCustomData }) => {
    const [writer, reader] = [personIn(sender), personIn(userID)]
    if (!writer || !reader) return
    const heard = `${answers.get(`${userID} ${sender}`)?.heard ?? ''}\n${text}`
    const subject = subjectIn(cloudCustomData)
    const project = world.projects.find(subject?.projectId ?? '')
    const said = im.account(userID).history(sender, 10).filter(({ isSelf }) => isSelf).map(message => message.text)
    const isAsked = asksForContact.test(heard)
    if (userID.startsWith('mch_')) {
      const next = isAsked ? () => void contacts.exchange(reader, writer, subject) : undefined
      say(userID, sender, answerTo(heard, ofPublishers, project, said), subject, { heard, next })
    } else {
      say(userID, sender, isAsked ? `可以，我的电话是 ${reader.phone}，微信同号` : answerTo(heard, ofApplicants, project, said), subject, { heard })
    }
  }

  world.onApplied = application => {
    const { person, project: { publisher, title, autoReplies } } = application
    if (publisher === world.projects.banned || autoReplies?.some(({ enabled }) => enabled)) return
    const subject = subjectOf(application)
    say(`mch_${publisher.id}`, `app_${person.id}`, `你好，看到你报名「${title}」啦，你哪天方便？`, subject, {
      next: () => void contacts.exchange(publisher, person, subject),
    })
  }

  complaints.onWaiting = complaint => later(CHECKING, () => {
    if (complaint.status !== Status.waiting || isPlayed(`mch_${complaint.project.publisher.id}`)) return
    complaints.reply(complaint, Writer.merchant, toComplaints[Math.min(complaint.replies.length, 1)]!)
  })

  contacts.onAsked = (publisher, person, subject) => {
    const [from, to] = [`app_${person.id}`, `mch_${publisher.id}`]
    if (isPlayed(to)) say(from, to, '好的，我加您，备注项目名', subject, { next: () => contacts.agree(person, to) })
  }
}
