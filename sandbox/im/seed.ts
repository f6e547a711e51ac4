import { visitors } from '../projects/cards'
import type { Project } from '../projects/project'
import { deliver, messageAbout } from '../push-cards'
import type { Person, World } from '../world'
import { applicantTalks, publisherTalks } from './talks'

const MINUTE = 60_000
const TODAY = [4, 31, 100, 230]
const PINNED = '书店助理'

/** What 小满 and 阿泽 have talked about during the last days. The four people after them have no past, so that tests can begin one. */
export function seedTalks(world: World) {
  const { im, people, projects } = world
  const [me, neighbour, ...others] = people as [Person, Person, ...Person[]]
  const met = new Set([me, neighbour, ...others.slice(0, 4)])
  let applications = 40_000

  /** Answers both accounts. */
  function talk(person: Person, project: Project, lines: readonly string[], end: number) {
    met.add(person).add(project.publisher)
    const [user, publisher] = [`app_${person.id}`, `mch_${project.publisher.id}`]
    const cloudCustomData = JSON.stringify({ projectId: String(project.id), applyId: String(++applications), title: project.title })
    for (const [index, line] of lines.entries()) {
      const [from, to, text] = line.startsWith('>') ? [user, publisher, line.slice(1)] : [publisher, user, line]
      im.send(from, to, text, { cloudCustomData }, { timestamp: seconds(end - (lines.length - 1 - index) * 2 * MINUTE) })
    }
    im.account(user).change(publisher, { unread: 0 })
    im.account(publisher).change(user, { unread: 0 })
    return [user, publisher] as const
  }

  for (const [index, { about, lines, unread }] of publisherTalks.entries()) {
    const project = projects.byId(about)
    const person = index ? visitors(world, about).find(someone => !met.has(someone))! : me
    const [user, publisher] = talk(person, project, lines, endOf(index))
    im.account(publisher).change(user, { unread })
  }
  for (const [index, { about, lines, unread }] of applicantTalks.entries()) {
    const project = projects.all.find(({ title, publisher }) => title.includes(String(about)) && !met.has(publisher))!
    const [user, publisher] = talk(me, project, lines, endOf(index) - 7 * MINUTE)
    im.account(user).change(publisher, { unread, isPinned: about === PINNED })
  }

  for (const [index, project] of projects.all.slice(0, 2).entries()) {
    deliver(world, me.id, { message: messageAbout(project) }, { timestamp: seconds(endOf(5 - index * 3)) })
  }
  im.account(`app_${me.id}`).change('administrator', { unread: 1 })
}

const seconds = (time: number) => Math.floor(time / 1000)

/** The first ones today, then two a day. */
function endOf(index: number) {
  if (TODAY[index]) return Date.now() - TODAY[index] * MINUTE
  const day = new Date()
  day.setDate(day.getDate() - Math.floor((index - TODAY.length) / 2) - 1)
  return day.setHours(index % 2 ? 11 : 19, index * 17 % 60)
}
