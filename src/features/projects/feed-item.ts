import { JsonObject, isObject, readEntries, readPage } from '@/core/net/json-object'
import { ProjectCard } from '@/services/project-card'

/** The kinds of entries, in the order of their codes, which count from 1. */
const types = ['project', 'hot', 'pureAd', 'adWithProject', 'pureProject', 'newProject', 'topProject', 'buttonProject'] as const

/** One entry of a list of projects. */
export type FeedItem = Readonly<ReturnType<typeof FeedItem.fromJson>>

export const FeedItem = {
  fromJson(json: unknown) {
    const from = new JsonObject(json)
    const type = types[(from.int('type') ?? 1) - 1] ?? 'project'
    const read = (project: unknown) => ProjectCard.fromJson(project, types.indexOf(type) + 1)
    const project = from.get('project')
    const group = from.list('subProjects')
    return {
      type,
      project: project === null ? null : read(project),
      subProjects: group && readEntries(group, read) as readonly ProjectCard[],
      visitorCountText: from.text('visitorCountText') ?? '',
    }
  },
}

/** The entries of a list's answer. */
export const readFeed = (answer: unknown) => readPage(isObject(answer) && new JsonObject(answer).list('items'), FeedItem.fromJson)

/** Their projects, for lists that show nothing else. */
export const projectsOf = (items: readonly FeedItem[]): ProjectCard[] => items.flatMap(({ project }) => project ?? [])
