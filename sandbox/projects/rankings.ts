import type { Call } from '../endpoint'
import { Refusal } from '../refusal'
import type { Project } from './project'

/** By the value that stands for each in the configuration. */
export const rankTypes: Record<string, { label: string, weight: (project: Project) => number }> = {
  hot: { label: '热招榜', weight: ({ viewers }) => viewers },
  pay: { label: '高薪榜', weight: ({ displayPrice, displayPriceUnit }) => displayPrice && '天场次'.includes(displayPriceUnit) ? parseInt(displayPrice) : 0 },
  new: { label: '新鲜榜', weight: ({ id }) => Number(id) },
}
const RECOMMENDED_EVERY = 4

/** The first `size` are ranked; among those after them some are recommended. */
export function ranking({ world, body: { rankingType, size = 7, detailSize = 13 } }: Call) {
  const type = rankTypes[rankingType]
  if (!type) throw new Refusal(400, `rankingType ${rankingType} is unknown`)
  return best(world.projects.listed, type.weight, size + detailSize)
    .map(({ id, title, publisher, directSignupEnabled }, index) => ({
      id, title, directSignupEnabled,
      publisherName: publisher.nickname,
      publisherAvatar: publisher.avatar,
      isVerified: world.verifiedFaces.has(publisher.id),
      publisherUserId: String(publisher.id),
      type: index >= size && (index - size) % RECOMMENDED_EVERY === RECOMMENDED_EVERY - 1 ? 2 : 1,
      sort: index + 1,
    }))
}

/** The first ones by weight, each of another kind of work. */
export function best(projects: Project[], weight: (project: Project) => number, count: number) {
  const works = new Set<string>()
  const isNew = ({ description }: Project) => {
    const [work] = description.split('\n')
    return !works.has(work!) && works.add(work!)
  }
  return projects.filter(({ trial }) => !trial).sort((a, b) => weight(b) - weight(a)).filter(isNew).slice(0, count)
}
