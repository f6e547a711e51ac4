/*
 * Fills the chat cloud with talks that lie in the past, by sending every line again under an
 * earlier timestamp. Read marks are set between the sends, so the order of the calls decides what
 * stays unread. At the end `me` gets a message about each of the first two projects.
 */
import type { ImCloud } from '../im/im-cloud'
import { read } from '../im/written-line'
import type { Person } from '../people/people'
import type { Projects } from '../projects/projects'
import { deliver, messageAbout } from './cards'
import { subjectOf } from './subject'
import { endOf, PAUSE } from './talks'

const PINNED = '书店助理'

/** What people have said about their earlier applications. Both have read all but the last lines, which wait for one of them. */
export function addPastTalks(im: ImCloud, { all, earlier }: Projects, me: Person) {
  for (const { talk, time, ...application } of earlier.talked) {
    const { person, project } = application
    const [user, publisher] = [`app_${person.id}`, `mch_${project.publisher.id}`]
    const catchUp = () => {
      im.account(user).markRead(publisher)
      im.account(publisher).markRead(user)
    }
    for (const [index, line] of talk.lines.entries()) {
      // With 3 lines and 2 unread this runs at index 1, when only the first line has been sent.
      // With none unread the index never gets there, so the call after the loop does it.
      if (index === talk.lines.length - talk.unread) catchUp()
      const [from, to, text] = line.startsWith('>') ? [user, publisher, line.slice(1)] : [publisher, user, line]
      const { content, quote } = read(text)
      // Left undefined for plain text and for the publisher's lines, and `JSON.stringify` then
      // drops the key.
      const visible = from === user && typeof content !== 'string' ? project.deductionType !== 1 : undefined
      const cloudCustomData = JSON.stringify({ ...subjectOf(application), visible, quote })
      im.send(from, to, content, { cloudCustomData }, { timestamp: seconds(time + (index + 1) * PAUSE) })
    }
    if (!talk.unread) catchUp()
    if (talk.about === PINNED) im.account(user).change(publisher, { isPinned: true })
  }

  for (const [index, project] of all.slice(0, 2).entries()) {
    im.account(`app_${me.id}`).markRead('administrator')
    // The first project gets `endOf(5)`, yesterday at 11:25, the second `endOf(2)`, 100 minutes
    // ago.
    deliver(im, me.id, { message: messageAbout(project) }, { timestamp: seconds(endOf(5 - index * 3)) })
  }
}

const seconds = (time: number) => Math.floor(time / 1000)
