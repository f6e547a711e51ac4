import { ApiClient } from '@/core/net/api-client'
import { JsonObject, readEntries } from '@/core/net/json-object'

/** What a project can be marked with. */
export interface ProjectTag {
  id: string
  tagName: string
}

/** Those that may be used. */
export async function fetchProjectTags(): Promise<ProjectTag[]> {
  const entries = readEntries(await ApiClient.merchant.get('/merchant/tag/list'), json => {
    const from = new JsonObject(json)
    return { id: from.asId('id') ?? '0', tagName: from.asText('tagName') ?? '', isVisible: from.asText('visible') === '1' }
  })
  return entries.filter(({ id, isVisible }) => isVisible && BigInt(id) > 0)
}
