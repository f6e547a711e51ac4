/*
 * Asks the back end, for one application, which media the merchant may see or send and whether
 * they may get the contact.
 */
import { ApiClient } from '@/core/net/api-client'
import { JsonObject } from '@/core/net/json-object'
import { path } from '@/core/net/path'

/** What a merchant may do with one applicant. */
export type MerchantMediaVisibility = ReturnType<typeof readMediaVisibility>

function readMediaVisibility(json: unknown) {
  // A flag that is absent counts as true, so a right is lost only when the back end says false.
  const { bool } = new JsonObject(json)
  return {
    imageVisible: bool('imageVisible') ?? true,
    videoVisible: bool('videoVisible') ?? true,
    canSendImage: bool('canSendImage') ?? true,
    canSendVideo: bool('canSendVideo') ?? true,
    canGetContact: bool('canGetContact') ?? true,
  }
}

export const fetchMediaVisible = async (applyId: string) =>
  readMediaVisibility(await ApiClient.merchant.get(path`/merchant/apply/${applyId}/media-visible`))
