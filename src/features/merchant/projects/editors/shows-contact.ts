import { ApiClient } from '@/core/net/api-client'
import { NoAnswerError } from '@/core/net/http'
import { path } from '@/core/net/path'
import { readContactMethods } from '../contact-method'
import { inOrder } from './in-order'

/** Whether applicants to a project can see a way to reach its publisher. A back end that refuses the list holds nobody up. */
export async function showsContact(projectId: string) {
  const address = path`/merchant/project/${projectId}/contacts`
  const contacts = await inOrder(address, async () => readContactMethods(await ApiClient.merchant.get(address))).catch((error: unknown) => {
    if (error instanceof NoAnswerError) throw error
  })
  return !contacts || contacts.some(({ enabled, value }) => enabled && value.trim())
}
