import type { HttpRequest } from './http'

/** What every request tells about the app and the phone. */
export interface Environment {
  readonly packageName: string
  readonly headerVersion: string
  readonly channelCode: string
  readonly userAgent: string
  /** Makes `userAgent` the device's own, if it can be had in time. */
  buildUserAgent(): Promise<void>
  deviceId(): Promise<string>
}

/** Stamps the app's, the channel's and the device's names on a request. */
export class HeaderInterceptor {
  constructor(private readonly env: Environment) {}

  async onRequest(request: HttpRequest): Promise<HttpRequest> {
    const { env } = this
    await env.buildUserAgent()
    const deviceId = await env.deviceId()
    return {
      ...request,
      headers: {
        'Accept': 'application/json',
        'X-Package-Name': env.packageName,
        'X-Channel-Code': headerText(env.channelCode),
        'X-Platform-Code': 'ANDROID',
        'X-APP-Version': env.headerVersion,
        ...env.userAgent && { 'User-Agent': headerText(env.userAgent) },
        ...deviceId && { 'X-Device-Id': deviceId },
        ...request.headers,
      },
    }
  }
}

/** A header takes plain characters only; one other, and no request would leave the phone. */
const headerText = (text: string) => text.replace(/[^ -~]+/g, encodeURIComponent)
