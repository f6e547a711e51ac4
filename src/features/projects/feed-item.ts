import { JsonObject, isObject } from '@/core/net/json-object'
import { ProjectCard } from './project-card'

/** By their codes, which count from 1. */
const types = ['project', 'hot', 'pureAd', 'adWithProject', 'pureProject', 'newProject', 'topProject', 'buttonProject'] as const

/** One entry of a list of projects. */
export type FeedItem = Readonly<ReturnType<typeof FeedItem.fromJson>>

export const FeedItem = {
  fromJson(json: unknown) {
    const from = new JsonObject(json)
    const type = types[(from.int('type') ?? 1) - 1] ?? 'project'
    const read = (project: unknown) => ProjectCard.fromJson(project, types.indexOf(type) + 1)
    const project = from.get('project')
    const subProjects: readonly ProjectCard[] | null = from.list('subProjects')?.map(read) ?? null
    return {
      type,
      project: project === null ? null : read(project),
      subProjects,
      visitorCountText: from.text('visitorCountText') ?? '',
    }
  },
}

/** The entries of a list's answer. One that cannot be read fails them all. */
export const parseFeedItems = (answer: unknown): FeedItem[] =>
  isObject(answer) ? (new JsonObject(answer).list('items') ?? []).map(FeedItem.fromJson) : []

/** Their projects, for lists that show nothing else. */
export const projectsOf = (items: readonly FeedItem[]): ProjectCard[] => items.flatMap(({ project }) => project ?? [])
