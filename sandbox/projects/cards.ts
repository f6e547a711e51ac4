/*
 * Turns a project into the shapes in which it is shown. card copies a chosen list of fields
 * through pick and adds what comes from the publisher, the trade and the world; a field not chosen
 * there, such as score, does not reach the card. projectAdvice writes the same project out as
 * titled sections.
 */
import type { Advice } from '../pictures/drawings/advice'
import type { World } from '../world'
import { payOf, type Project } from './project'

/** A project as lists show it. */
export function card(world: World, project: Project, withApplicants = true) {
  // Passing undefined for withApplicants counts as true, as with any default; only an explicit
  // false leaves the avatars out.
  const { publisher } = project
  return {
    ...pick(project, [
      'id', 'title', 'tags', 'coverUrls', 'displayPrice', 'displayPriceUnit', 'directSignupEnabled', 'jumpType', 'description',
      'descriptionImage', 'isTop', 'topTitle', 'topColor',
    ]),
    publisherName: publisher.nickname,
    publisherAvatar: publisher.avatar,
    isVerified: Number(world.verifiedFaces.has(publisher.id)),
    mchUserId: publisher.id,
    applyButtonType: project.applyRedirectMethod,
    projectType: projectType(project),
    applyUserAvatars: withApplicants ? applicants(world, project) : undefined,
  }
}

export const projectType = ({ trade }: Project) => trade.setting === 'venture' ? '合作' : '项目'

export const pick = <T, K extends keyof T>(from: T, keys: readonly K[]) =>
  Object.fromEntries(keys.map(key => [key, from[key]])) as Pick<T, K>

/**
 * The set drops equal avatars, so there may be fewer of them than applications.
 */
const applicants = ({ projects }: World, project: Project) => [...new Set(projects.applicationsTo(project).map(({ person }) => person.avatar))]

/** A project as a text to read, for its long picture and its web page. */
export const projectAdvice = (project: Project): Advice => ({
  title: project.title,
  lead: [project.publisher.nickname, payOf(project)].filter(Boolean).join(' · '),
  motif: project.trade.motif,
  sections: [
    ['要做什么', project.description.replaceAll('\n', '')],
    ['适合谁来', '守时、细心、愿意沟通。没有经验也没关系，第一次会有人带着做。'],
    ['怎么结算', '做完核对好，通过平台确认后结清。不收取任何押金和培训费。'],
    ['怎么报名', '先报名，再和发布者聊好时间地点，就可以出发了。'],
  ],
})
