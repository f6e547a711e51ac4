import { Emitter } from '@/core/emitter'
import { ApiClient } from '@/core/net/api-client'
import { idValue } from '@/core/net/json'
import { isObject } from '@/core/net/json-object'
import { path } from '@/core/net/path'
import type { ProjectCard } from '@/services/project-card'

/** The back end has put a project among the person's favourites or taken it out, whatever page asked. */
export const favoriteChanged = new Emitter<{ id: string, isFavorite: boolean }>()

export async function setFavorite({ id, feedTypeCode }: ProjectCard, isFavorite: boolean) {
  const body = { targetId: idValue(id), type: feedTypeCode }
  await ApiClient.user.post(`/app/user/favorite/${isFavorite ? 'add' : 'remove'}`, { body }).catch(async (error: unknown) => {
    // It may be as wanted already: the answer got lost, or another phone was there first.
    if (await isFavoriteNow(id).catch(() => undefined) !== isFavorite) throw error
  })
  favoriteChanged.emit({ id, isFavorite })
}

async function isFavoriteNow(id: string) {
  const project = await ApiClient.user.get(path`/app/project/detail/${id}`)
  return isObject(project) ? project.favorited === true : undefined
}
