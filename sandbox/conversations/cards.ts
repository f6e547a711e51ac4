/*
 * Puts messages about projects into conversations through the `ImCloud` it is given. `deliver`
 * sends a recommendation from the administrator account to a user. `tellOfApplication` fills the
 * conversation between applicant and publisher, and the order of its sends matters to the reader:
 * first the applicant's card, then the publisher's automatic replies, last the download.
 */
import { pictureAt } from '../../src/platform/sandbox-phone/im-media'
import type { Application } from '../applications/application'
import type { ImCloud } from '../im/im-cloud'
import { appDownload } from '../people/app-download'
import { payOf, type Project } from '../projects/project'
import { attached, subjectOf } from './subject'

const REPLY_SIZE = { width: 600, height: 600 }

/** What a card says of a project. */
export const messageAbout = (project: Project) => ({
  bizId: project.id, bizType: 1, bizTitle: project.title, bizDesc: [payOf(project), ...project.tags].filter(Boolean).join(' · '),
  msgTitle: '有一个适合你的新项目', msgDesc: `${project.publisher.nickname}正在招人`,
})

/** Somebody finds a project that the service recommends among their conversations. */
export function deliver(im: ImCloud, userId: number, { message }: any, details?: { timestamp: number }) {
  const { bizId, bizTitle } = message
  im.send('administrator', `app_${userId}`, { custom: { type: 'push_card', data: message } }, { cloudCustomData: `${bizId}@@${bizTitle}` }, details)
}

/** What both sides find in their conversation once somebody has applied. */
export function tellOfApplication(im: ImCloud, application: Application, origin: string) {
  const { person, project } = application
  // `about` goes with each message below, which ties them all to this application.
  const [user, publisher, about] = [`app_${person.id}`, `mch_${project.publisher.id}`, attached(subjectOf(application))]
  const { bizId, bizTitle, bizDesc } = messageAbout(project)
  im.send(user, publisher, { custom: { type: '3', data: { bizId, bizTitle, bizDesc, msgTitle: '报名成功' } } }, about)
  // Disabled replies are skipped, and the others keep their order.
  for (const { replyType, content } of (project.autoReplies ?? []).filter(({ enabled }) => enabled)) {
    im.send(publisher, user, replyType === 'image' ? pictureAt(content, REPLY_SIZE) : content, about)
  }
  // Only whether there is a count matters here: 0 or none sends no download card.
  if (project.sendSoftwareCompletionCount) {
    const { picture, page } = appDownload(origin)
    const data = { msgType: 2, bizType: 4, bizDesc: picture, msgTitle: '应用下载', bizId: page }
    im.send(publisher, user, { custom: { type: '4', data, description: '4' } }, about)
  }
}
