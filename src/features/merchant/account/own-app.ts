import { ApiClient } from '@/core/net/api-client'
import { JsonObject } from '@/core/net/json-object'

const PATH = '/merchant/profile/im-push'

/** The merchant's own app, with the picture that leads to it when it is scanned, and its page. */
export const noApp = { isOffered: false, qrcodeUrl: '', landingUrl: '' }
type OwnApp = typeof noApp

export async function fetchOwnApp(): Promise<OwnApp> {
  const app = new JsonObject(await ApiClient.merchant.get(PATH))
  return {
    isOffered: app.asInt('imPushEnabled') === 1,
    qrcodeUrl: app.asText('imPushQrcodeUrl') ?? '',
    landingUrl: app.asText('imPushLandingUrl') ?? '',
  }
}

/** Both are always sent, so that what another phone has saved meanwhile is asked for first. */
export async function saveOwnApp(changes: Partial<OwnApp>): Promise<OwnApp> {
  const app = { ...await fetchOwnApp(), ...changes }
  await ApiClient.merchant.put(PATH, { body: { imPushQrcodeUrl: app.qrcodeUrl, imPushLandingUrl: app.landingUrl } })
  return app
}
