/*
 * Opens the share sheet, waits for the choice and carries it out: the poster gets a dialog of its
 * own, any other choice is passed to LinkShare as the WeChat scene. A sheet closed without a
 * choice does nothing.
 */
import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { fetchCode } from '@/core/ui/layers/fetch-code'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { lazily } from '@/core/utils/lazily'
import type { ProjectCard } from '@/services/project-card'
import { LinkShare } from './link-share'
import ProjectShareSheet, { type ShareWay } from './ProjectShareSheet.vue'

const loadPoster = lazily(() => import('./SharePosterDialog.vue'))

/** Lets a person choose how to share the project, and does it. */
export async function showProjectShareSheet(project: ProjectCard) {
  const way = await stack.show<ShareWay>('sheet', ProjectShareSheet).result
  if (way === 'poster') await showPoster(project)
  else if (way) await whileBusy(locator.put(LinkShare).shareLink(project, way))
}

async function showPoster(project: ProjectCard) {
  const code = await fetchCode(loadPoster())
  // Without the dialog's code there is nothing to open, so the sharing ends here.
  if (code) stack.show('dialog', code.default, { project })
}
