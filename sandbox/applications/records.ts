/*
 * Serves two lists of publishers, each with a count and a paged route made from the same function,
 * so the two agree. Both start from the caller's applications; one dates them by the application,
 * the other by a message from the publisher. A publisher appears once for each application, not
 * once in all.
 */
import { subjectIn } from '../conversations/subject'
import type { Call, Servers } from '../endpoint'
import { pageOf } from '../page-of'
import { timeText } from '../time-text'
import type { Application } from './application'

/**
 * Makes the time required, because the lists are sorted by it.
 */
interface Contacted extends Application {
  time: number
}

/** The publishers whom somebody has come to know by applying, and those of them who have written since. */
const lists: Record<string, (call: Call) => Contacted[]> = {
  'my-contacts': ({ world, me }) => world.projects.applicationsOf(me).map(made => ({ ...made, time: made.time ?? Date.now() })),
  'contact-me': ({ world, me }) => world.projects.applicationsOf(me).flatMap(made => {
    // The history is read from the publisher's account, so isSelf marks what the publisher wrote.
    // Infinity asks for all of it.
    const written = world.im.account(`mch_${made.project.publisher.id}`).history(`app_${me.id}`, Infinity)
    // Takes the match nearest the end of the history, so the result depends on the order in which
    // history lists messages. Only messages that carry this application's id count, compared as
    // text.
    const first = written.findLast(({ isSelf, cloudCustomData }) => isSelf && subjectIn(cloudCustomData)?.applyId === String(made.id))
    // Message times are in seconds, the others in milliseconds. An empty array makes flatMap drop
    // the application.
    return first ? { ...made, time: first.timestamp * 1000 } : []
  }),
}

/** Whom somebody has been in contact with. */
export function contactRecords({ user }: Servers) {
  for (const [path, contacts] of Object.entries(lists)) {
    user('POST', `/app/apply/${path}/count`, { as: 'user' }, call => contacts(call).length)
    user('POST', `/app/apply/${path}`, { as: 'user', body: { page: 'int', size: 40 } }, call => {
      const { page, size } = call.body
      const all = contacts(call).sort((a, b) => b.time - a.time)
      // Pages count from 1: with 41 contacts and a size of 40, page 1 has more and page 2 has not.
      return { items: pageOf(all, page, size).map(made => record(call, made)), hasMore: all.length > page * size }
    })
  }
}

function record({ world }: Call, { id, project, time }: Contacted) {
  const mchImAccountId = `mch_${project.publisher.id}`
  const { nickName, faceUrl } = world.im.profile(mchImAccountId)
  return {
    applyId: id, projectId: project.id, projectTitle: project.title, mchNickname: nickName, mchAvatar: faceUrl, mchImAccountId, createTime: timeText(time),
  }
}
