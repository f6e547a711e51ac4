import { locator } from '@/core/locator'
import { Outbox } from '@/features/im/outbox/outbox'
import { filesOfForms } from '@/features/media/form-pictures'
import { platform } from '@/platform'

/** All files of the app's, without those that a message or a form still needs. */
async function spareFiles() {
  const needed = new Set([...locator.find(Outbox)?.files ?? [], ...filesOfForms()])
  return (await platform.files.list()).filter(({ path }) => !needed.has(path))
}

/** Copies and leftovers that this phone can do without. */
export const phoneCache = {
  /** In bytes. */
  size: async () => (await spareFiles()).reduce((sum, { size }) => sum + size, 0),

  /** Deletes what can be deleted. Answers how many bytes that were. */
  async clear() {
    const before = await phoneCache.size()
    await Promise.allSettled((await spareFiles()).map(({ path }) => platform.files.remove(path)))
    return before - await phoneCache.size()
  },
}
