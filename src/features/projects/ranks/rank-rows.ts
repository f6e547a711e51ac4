import type { ProjectCard } from '@/services/project-card'
import type { RankItem } from './rank-item'

const TOP = 7

interface RankRow {
  /** The first of all, which stand together in a block. */
  readonly top?: readonly ProjectCard[]
  readonly project?: ProjectCard
  /** Its place in the ranking; a recommended project has none. */
  readonly place?: number
}

/** How a ranking stands in its list. Unless recommended projects have `hotRows`, they are ranked like all others. */
export function rankRows(items: readonly RankItem[], hotRows: boolean): RankRow[] {
  const ranked = items.filter(({ isRecommended }) => !hotRows || !isRecommended)
  const top = ranked.slice(0, TOP)
  const rows = items.filter(item => !top.includes(item)).map(item => ({ project: item.project, place: ranked.indexOf(item) + 1 || undefined }))
  return top.length ? [{ top: top.map(({ project }) => project) }, ...rows] : rows
}
