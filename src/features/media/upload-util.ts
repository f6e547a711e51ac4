import { ApiException } from '@/core/net/api-exception'
import { isObject } from '@/core/net/json-object'
import type { Identity } from '@/core/net/session'
import { log } from '@/core/utils/log'
import { platform } from '@/platform'
import { sides } from '@/services/account/identity'
import { ImageCompress } from './image-compress'

const LIMIT = 5 * 1024 * 1024

interface Options {
  /** Whose back end takes the picture. */
  identity?: Identity
  /** Pictures that prove something go out as they are, however large. */
  anySize?: boolean
  /** A smaller copy goes out in its place, where one can be made. */
  small?: boolean
  signal?: AbortSignal
}

export const UploadUtil = {
  /** The address under which the back end keeps the picture. */
  async uploadImage(path: string, { identity = 'user', anySize, small, signal }: Options = {}): Promise<string> {
    const copy = small ? await ImageCompress.compressToWebp(path) : undefined
    try {
      const file = await platform.files.read(copy ?? path)
      if (!file) throw new Error('the file is gone')
      if (file.size > LIMIT && !anySize) throw new ApiException(413, '图片大小不能超过5M')          // as the back end would, after a long upload
      const form = new FormData()
      form.append('file', file)
      const { client, root } = sides[identity]
      const reply = await client.upload(`${root}/file/upload`, form, signal)
      const url = isObject(reply) ? reply.url : reply
      if (typeof url !== 'string' || !url) throw new Error('上传失败：返回数据格式错误')
      return url
    } catch (error) {
      log('[UploadUtil] uploadImage error:', error)
      throw error
    } finally {
      if (copy) await platform.files.remove(copy)
    }
  },
}
