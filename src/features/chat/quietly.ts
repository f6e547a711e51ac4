import { log } from '@/core/utils/log'

/** For what a chat can do without. */
export const quietly = (load: Promise<unknown>) => void load.catch((error: unknown) => log('[Chat]', error))
