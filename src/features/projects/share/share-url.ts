import { ApiClient } from '@/core/net/api-client'
import { isObject, textOf } from '@/core/net/json-object'
import type { ProjectCard } from '@/services/project-card'

export const askShareUrl = ({ id }: ProjectCard) => ApiClient.user.get('/app/project/share-url', { projectId: id })

/** Where anybody can see the project; empty when the back end doesn't say. */
export async function fetchProjectShareUrl(project: ProjectCard): Promise<string> {
  const reply = await askShareUrl(project).catch(() => null)
  if (isObject(reply)) return textOf(reply.url ?? '')
  return typeof reply === 'string' ? reply : ''
}
