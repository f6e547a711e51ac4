import { ApiClient } from '@/core/net/api-client'
import { isObject } from '@/core/net/json-object'
import { Stopped } from '@/core/stopped'
import { ToastUtil } from '@/core/ui/notes/toast-util'
import { log } from '@/core/utils/log'
import { whileHere } from '@/services/account/presence'
import { FeedItem } from './feed-item'

/** The id of a project that is worth a look. Nothing when there is none, which the person has then read, or when they have left. */
export async function trendingProjectId(): Promise<string | undefined> {
  try {
    const reply = await whileHere(ApiClient.user.post('/app/project/ad/trending', { body: { size: 1 } }))
    const id = Array.isArray(reply) && isObject(reply[0]) ? FeedItem.fromJson(reply[0]).project?.id : undefined
    if (!id) throw new Error('there is none')
    return id
  } catch (error) {
    log('[activity] 浏览项目失败:', error)
    if (!(error instanceof Stopped)) ToastUtil.error('获取项目失败')
  }
}
