import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { whileBusy } from '@/core/ui/layers/while-busy'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { lazily } from '@/core/utils/lazily'
import type { ProjectCard } from '../project-card'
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
  try {
    const { default: SharePosterDialog } = await whileBusy(loadPoster())
    stack.show('dialog', SharePosterDialog, { project })
  } catch {
    ToastUtil.show('网络异常，请稍后重试')
  }
}
