import { JsonObject, readList } from '@/core/net/json-object'
import { ProjectCard } from '@/services/project-card'

const RECOMMENDED = 2

/** An entry of a ranking: a project that has its place there, or one that is only recommended beside them. */
export interface RankItem {
  readonly project: ProjectCard
  readonly isRecommended: boolean
}

export const RankItem = {
  /** Verified publishers are marked with a truth value or with 1; other values of the wrong kind fail the entry. */
  fromJson(json: unknown): RankItem {
    const from = new JsonObject(json)
    return {
      project: ProjectCard.of({
        id: from.asText('id'),
        title: from.text('title'),
        publisherName: from.text('publisherName'),
        publisherAvatar: from.text('publisherAvatar'),
        isVerified: [true, 1].includes(from.get('isVerified') as true | 1),
        mchUserId: from.text('publisherUserId'),
        directSignupEnabled: from.int('directSignupEnabled'),
      }),
      isRecommended: from.int('type') === RECOMMENDED,
    }
  },

  /** Entries without an id cannot be opened, and are left out. */
  parse: (answer: unknown): RankItem[] => readList(answer, RankItem.fromJson).filter(({ project }) => project.id),
}
