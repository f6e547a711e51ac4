import { log } from '@/core/utils/log'

/** Lets a load fail in silence, because the chat can do without it. */
export const quietly = (load: Promise<unknown>) => void load.catch((error: unknown) => log('[Chat]', error))
