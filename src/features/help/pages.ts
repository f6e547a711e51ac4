import type { Route } from '@/core/pages'
import { placeholder } from '@/core/ui/layers/placeholder'

declare module '@/core/pages' {
  interface PageArgs {
    '/help': NoArgs
    /** The question's id. */
    '/faq_detail': number
    '/merchant/faq': NoArgs
  }
}

export const helpPages = {
  '/help': { view: placeholder('帮助与客服') },
  '/faq_detail': { view: placeholder('问题详情') },
  '/merchant/faq': { view: placeholder('审核问答'), side: 'merchant' },
} satisfies Record<string, Route>
