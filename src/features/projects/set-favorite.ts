import { Emitter } from '@/core/emitter'
import { ApiClient } from '@/core/net/api-client'
import { idValue } from '@/core/net/json'
import type { ProjectCard } from '@/services/project-card'

/** The back end has put a project among the person's favourites or taken it out, whatever page asked. */
export const favoriteChanged = new Emitter<{ id: string, isFavorite: boolean }>()

export async function setFavorite({ id, feedTypeCode }: ProjectCard, isFavorite: boolean) {
  const body = { targetId: idValue(id), type: feedTypeCode }
  await ApiClient.user.post(`/app/user/favorite/${isFavorite ? 'add' : 'remove'}`, { body })
  favoriteChanged.emit({ id, isFavorite })
}
