import { stack } from '@/core/stack'
import type { ProjectCategory } from './project-category'
import PublishCategorySheet from './PublishCategorySheet.vue'

/** Lets the merchant choose what to publish, and opens the form for it. */
export async function showPublishCategorySheet(categories: ProjectCategory[], source?: string) {
  const category = await stack.show<ProjectCategory>('sheet', PublishCategorySheet, { categories }).result
  if (category) stack.open('/merchant/publish', { categoryId: category.value, categoryName: category.name, fromSource: source })
}
