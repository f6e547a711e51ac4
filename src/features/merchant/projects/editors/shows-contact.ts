import { ApiClient } from '@/core/net/api-client'
import { path } from '@/core/net/path'
import { readContactMethods } from '../contact-method'
import { inOrder } from './in-order'

/** Whether applicants to a project can see a way to reach its publisher. */
export async function showsContact(projectId: string) {
  const address = path`/merchant/project/${projectId}/contacts`
  const contacts = await inOrder(address, async () => readContactMethods(await ApiClient.merchant.get(address)))
  return contacts.some(({ enabled, value }) => enabled && value.trim())
}
