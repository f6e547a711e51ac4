import { ApiClient } from '@/core/net/api-client'
import { JsonObject, readPage } from '@/core/net/json-object'
import { MerchantProject } from '../records/merchant-project'

/** One page of the merchant's own projects. `status` is the back end's code, and `title` a piece of theirs. */
export async function fetchProjects(current: number, size: number, filter: { status?: number, title?: string } = {}) {
  const reply = await ApiClient.merchant.get('/merchant/project/list', { current, size, ...filter })
  if (Array.isArray(reply)) return { ...readPage(reply, MerchantProject.fromJson), hasMore: false }
  const page = readPage(new JsonObject(reply).list('records'), MerchantProject.fromJson)
  return { ...page, hasMore: page.came >= size }
}
