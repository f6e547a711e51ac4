import { stack } from '@/core/stack'
import type { ProjectCategory } from './project-category'
import PublishCategorySheet from './PublishCategorySheet.vue'

/** Lets the merchant choose what to publish. */
export const showPublishCategorySheet = (categories: ProjectCategory[]) =>
  stack.show<ProjectCategory>('sheet', PublishCategorySheet, { categories }).result
