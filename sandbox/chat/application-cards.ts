/*
 * Sends the messages that open a conversation after an application: one from the applicant and,
 * for some projects, one from the publisher. Both carry the same subject, which ties them to the
 * application.
 */
import type { Application } from '../projects/projects'
import { messageAbout } from '../push-cards'
import type { World } from '../world'
import { appDownload } from './app-download'
import { attached, subjectOf } from './subject'

/** What both sides find in their conversation once somebody has applied. */
export function tellOfApplication({ im }: World, application: Application, origin: string) {
  const { person, project } = application
  const [user, publisher, about] = [`app_${person.id}`, `mch_${project.publisher.id}`, attached(subjectOf(application))]
  const { bizId, bizTitle, bizDesc } = messageAbout(project)
  // Goes out in the applicant's name, and before the download card, so that it comes first.
  im.send(user, publisher, { custom: { type: '3', data: { bizId, bizTitle, bizDesc, msgTitle: '报名成功' } } }, about)
  if (project.sendSoftwareCompletionCount) {
    const { picture, page } = appDownload(origin)
    // The card's general fields are reused: bizDesc holds the picture and bizId the page to open.
    const data = { msgType: 2, bizType: 4, bizDesc: picture, msgTitle: '应用下载', bizId: page }
    im.send(publisher, user, { custom: { type: '4', data, description: '4' } }, about)
  }
}
