/*
 * Adds the chat and phrase pages to the app's routes, with the arguments that each takes.
 */
import type { Route } from '@/core/pages'
import { lazyPage } from '@/core/ui/layers/lazy-page'

declare module '@/core/pages' {
  interface PageArgs {
    '/chat/blockedList': NoArgs
    '/chat/systemMessage': NoArgs
    '/chat/noticeDetail': { title: string, content: string, startTime: string, createTime: string }
    '/mine/phrases': NoArgs
    '/merchant/phrases': NoArgs
  }
}

/**
 * Two routes share this view and differ in their side and needsLogin.
 */
const phrases = lazyPage(() => import('./phrases/PhrasesPage.vue'))

/**
 * With satisfies, each entry is checked as a Route while the type keeps the exact paths.
 */
export const imPages = {
  '/chat/blockedList': { view: lazyPage(() => import('./blocked/BlockedListPage.vue')), needsLogin: true },
  '/chat/systemMessage': { view: lazyPage(() => import('./notices/SystemMessagePage.vue')) },
  '/chat/noticeDetail': { view: lazyPage(() => import('./notices/NoticeDetailPage.vue')) },
  '/mine/phrases': { view: phrases, side: 'user', needsLogin: true },
  '/merchant/phrases': { view: phrases, side: 'merchant' },
} satisfies Record<string, Route>
