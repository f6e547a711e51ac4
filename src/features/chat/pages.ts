/*
 * Registers the chat page of each side, loaded lazily, and types the arguments both take.
 */
import type { Route } from '@/core/pages'
import { lazyPage } from '@/core/ui/layers/lazy-page'
import type { ChatArgs } from '@/services/im/open-chat'

declare module '@/core/pages' {
  interface PageArgs {
    '/chat/detail': ChatArgs
    '/merchant/chat/detail': ChatArgs
  }
}

/**
 * These paths must match the ones openChat passes to stack.open.
 */
export const chatPages = {
  '/chat/detail': { view: lazyPage(() => import('./user/ChatDetailPage.vue')), side: 'user' },
  '/merchant/chat/detail': { view: lazyPage(() => import('./merchant/MerchantChatDetailPage.vue')), side: 'merchant' },
} satisfies Record<string, Route>
