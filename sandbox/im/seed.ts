/*
 * Fills the cloud with past conversations, each tied to an application that is recorded along with
 * it. The publisher talks are written first, then the applicant talks, and last two project cards.
 * The set of people already met is shared by both kinds of talk, so that nobody is picked for a
 * second one.
 */
import { subjectOf } from '../chat/subject'
import { visitors } from '../projects/cards'
import { isPaid, type Project } from '../projects/project'
import { deliver, messageAbout } from '../push-cards'
import type { Person, World } from '../world'
import { applicantTalks, publisherTalks, read, type Talk } from './talks'

const MINUTE = 60_000
/**
 * Minutes before now at which the first four talks end.
 */
const TODAY = [4, 31, 100, 230]
const PINNED = '书店助理'

/** What 小满 and 阿泽 have talked about during the last days. The four people after them have no past, so that tests can begin one. */
export function seedTalks(world: World) {
  const { im, people, projects } = world
  const [me, neighbour, ...others] = people as [Person, Person, ...Person[]]
  const met = new Set([me, neighbour, ...others.slice(0, 4)])

  /** Both have read all but the last lines, which wait for one of them. Answers both accounts. */
  function write(person: Person, project: Project, { lines, unread }: Talk, end: number) {
    met.add(person).add(project.publisher)
    const [user, publisher] = [`app_${person.id}`, `mch_${project.publisher.id}`]
    // Ids count on from the number of earlier applications, so the id has to be taken before the
    // push: with two recorded, the next is 40003.
    const application = { id: 40_001 + projects.earlier.length, person, project }
    projects.earlier.push(application)
    const catchUp = () => {
      im.account(user).markRead(publisher)
      im.account(publisher).markRead(user)
    }
    for (const [index, line] of lines.entries()) {
      // Of 5 lines with 2 unread, this happens at index 3, so the first three are read.
      if (index === lines.length - unread) catchUp()
      const [from, to, text] = line.startsWith('>') ? [user, publisher, line.slice(1)] : [publisher, user, line]
      const { content, quote } = read(text)
      const visible = from === user && typeof content !== 'string' ? isPaid(project) : undefined
      const cloudCustomData = JSON.stringify({ ...subjectOf(application), visible, quote })
      // Lines are two minutes apart and the last falls on end: three lines come at 4, 2 and 0
      // minutes before it.
      im.send(from, to, content, { cloudCustomData }, { timestamp: seconds(end - (lines.length - 1 - index) * 2 * MINUTE) })
    }
    // With nothing unread the loop never reaches that index.
    if (!unread) catchUp()
    return [user, publisher] as const
  }

  for (const [index, talk] of publisherTalks.entries()) {
    const project = projects.byId(talk.about)
    const person = index ? visitors(world, talk.about).find(someone => !met.has(someone))! : me
    write(person, project, talk, endOf(index))
  }
  for (const [index, talk] of applicantTalks.entries()) {
    const project = projects.all.find(({ title, publisher }) => title.includes(String(talk.about)) && !met.has(publisher))!
    const [user, publisher] = write(me, project, talk, endOf(index) - 7 * MINUTE)
    if (talk.about === PINNED) im.account(user).change(publisher, { isPinned: true })
  }

  for (const [index, project] of projects.all.slice(0, 2).entries()) {
    // The first card is thus read by the time the second arrives.
    im.account(`app_${me.id}`).markRead('administrator')
    deliver(world, me.id, { message: messageAbout(project) }, { timestamp: seconds(endOf(5 - index * 3)) })
  }
}

const seconds = (time: number) => Math.floor(time / 1000)

/** The first ones today, then two a day. */
function endOf(index: number) {
  if (TODAY[index]) return Date.now() - TODAY[index] * MINUTE
  const day = new Date()
  // Index 4 and 5 fall on yesterday, 6 and 7 on the day before.
  day.setDate(day.getDate() - Math.floor((index - TODAY.length) / 2) - 1)
  // The even one is the later of its day: 4 gives 19:08, 5 gives 11:25. So a higher index is
  // always older.
  return day.setHours(index % 2 ? 11 : 19, index * 17 % 60)
}
