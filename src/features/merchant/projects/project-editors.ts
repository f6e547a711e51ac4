/*
 * Opens placeholder pages titled for contacts and for automatic replies; which project is meant
 * makes no difference here.
 */
import { stack } from '@/core/stack'
import { placeholder } from '@/core/ui/layers/placeholder'
import type { MerchantProject } from '../records/merchant-project'

export const showProjectContactsSheet = (_project: MerchantProject) => stack.show('page', placeholder('联系方式'))
export const showProjectAutoRepliesSheet = (_projectId: string) => stack.show('page', placeholder('自动回复'))
