import { stack, type Layer } from '@/core/stack'
import type { ProjectCard } from '@/services/project-card'
import { tryDirectApply } from './apply/direct-apply'
import type { ProjectSource } from './project-source'

const MOST_DETAIL_PAGES = 14

/** A tap on a project in a list: applies at once where one tap is enough, else opens the project's page. */
export async function openDetail(project: ProjectCard, from: ProjectSource, onApplied?: () => void) {
  if (!await tryDirectApply(project, from, onApplied)) openProjectDetail(project, from)
}

/** Opens the project's page. With `replaceWhenDeep` it takes the place of the page on top once very many are open. */
export function openProjectDetail(project: ProjectCard, args: Partial<ProjectSource> & { fromChat?: true } = {}, { replaceWhenDeep = false } = {}): Layer {
  const open = stack.layers.filter(({ name }) => name === '/job/detail').length
  const value = { jobId: project.id, ...args }
  return replaceWhenDeep && open > MOST_DETAIL_PAGES ? stack.replaceTop('/job/detail', value) : stack.open('/job/detail', value)
}
