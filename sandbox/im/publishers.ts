/*
 * Hooks into the world's news of messages, applications and requests for contact, and lets
 * accounts without a phone react. Each reaction goes through say, which marks the conversation as
 * read, waits as long as thinking and typing would take, and then sends. Some answers are followed
 * by an exchange of contacts.
 */
import { ElemType } from '../../src/platform/im'
import { answerTo, asksForContact, ofApplicants, ofPublishers } from '../chat/answers'
import { attached, subjectIn, subjectOf, type Subject } from '../chat/subject'
import type { World } from '../world'

/**
 * These are milliseconds: an answer of 10 characters is sent after 1200 + 10 * 60 = 1800.
 */
const READING = 700
const THINKING = 1200
const WRITING = 60          // a character
const SOON = 2500

const kinds: Record<number, string> = { [ElemType.image]: '图片', [ElemType.video]: '视频' }

/** Publishers and applicants whom nobody plays in a window answer whoever writes to them, and exchange contacts. */
export function playPublishers(world: World) {
  const { im, contacts, people } = world
  const writing = new Map<string, ReturnType<typeof setTimeout>>()
  // Without unref, a waiting answer would keep the process from ending.
  const later = (ms: number, act: () => void) => setTimeout(act, ms).unref()
  const isPlayed = (account: string) => im.account(account).phones.size > 0
  const personIn = (account: string) => people.find(({ id }) => account.endsWith(`_${id}`))

  /** One answer to all that has been written meanwhile. */
  function say(from: string, to: string, text: string, subject?: Subject, next?: () => void) {
    if (isPlayed(from)) return
    later(READING, () => im.account(from).markRead(to))
    // A newer answer in the same direction replaces the one still waiting.
    clearTimeout(writing.get(from + to))
    writing.set(from + to, later(THINKING + text.length * WRITING, () => {
      // Somebody may have logged in as this account during the wait.
      if (isPlayed(from)) return
      im.send(from, to, text, attached(subject))
      if (next) later(SOON, next)
    }))
  }

  // A picture or video has no text, so its kind stands in and gives the answer a length.
  im.onWritten = ({ sender, userID, elemType, text = kinds[elemType] ?? '', cloudCustomData, seq }) => {
    const [writer, reader] = [personIn(sender), personIn(userID)]
    // Accounts that belong to no person, such as "administrator", end here.
    if (!writer || !reader) return
    const subject = subjectIn(cloudCustomData)
    const project = world.projects.find(subject?.projectId ?? '')
    const isAsked = asksForContact.test(text)
    if (userID.startsWith('mch_')) {
      say(userID, sender, answerTo(text, ofPublishers, project, seq), subject, isAsked ? () => contacts.exchange(reader, writer, subject) : undefined)
    } else {
      say(userID, sender, isAsked ? `可以，我的电话是 ${reader.phone}，微信同号` : answerTo(text, ofApplicants, project, seq), subject)
    }
  }

  world.onApplied = application => {
    const { person, project: { publisher, title } } = application
    if (publisher === world.projects.banned) return
    const subject = subjectOf(application)
    say(`mch_${publisher.id}`, `app_${person.id}`, `你好，看到你报名「${title}」啦，你哪天方便？`, subject, () => contacts.exchange(publisher, person, subject))
  }

  contacts.onAsked = (publisher, person, subject) => {
    const [from, to] = [`app_${person.id}`, `mch_${publisher.id}`]
    // The applicant answers only a publisher whom somebody plays.
    if (isPlayed(to)) say(from, to, '好的，我加您，备注项目名', subject, () => contacts.agree(person, to))
  }
}
