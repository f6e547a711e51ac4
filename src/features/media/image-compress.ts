import { log } from '@/core/utils/log'
import { platform } from '@/platform'

const kilobytes = (size: number) => `${Math.floor(size / 1024)}KB`

export const ImageCompress = {
  /** The path of a WebP copy; nothing when there is none to be had. Who asks removes it. */
  async compressToWebp(path: string): Promise<string | undefined> {
    try {
      const [original, copy] = await Promise.all([platform.files.read(path), platform.media.compress(path)])
      if (!original || !copy) return undefined
      log(`[ImageCompress] ${kilobytes(original.size)} → ${kilobytes(copy.size)}`)
      return copy.path
    } catch (error) {
      log('[ImageCompress] error:', error)
      return undefined
    }
  },
}
