import type { Route } from '@/core/pages'
import { placeholder } from '@/core/ui/layers/placeholder'

declare module '@/core/pages' {
  interface PageArgs {
    '/complaint': { projectId: string | null }
    '/complaint/my': NoArgs
    /** The complaint's id. */
    '/complaint/detail': string
    '/merchant/complaint/list': NoArgs
    /** The complaint's id. */
    '/merchant/complaint/detail': string
  }
}

export const complaintPages = {
  '/complaint': { view: placeholder('投诉反馈'), side: 'user', needsLogin: true },
  '/complaint/my': { view: placeholder('我的投诉'), side: 'user', needsLogin: true },
  '/complaint/detail': { view: placeholder('投诉详情'), side: 'user', needsLogin: true },
  '/merchant/complaint/list': { view: placeholder('投诉处理'), side: 'merchant' },
  '/merchant/complaint/detail': { view: placeholder('投诉详情'), side: 'merchant' },
} satisfies Record<string, Route>
