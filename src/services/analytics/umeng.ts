/*
 * Starts the analytics SDK and its link service, and turns a reported installation into one
 * back-end call that carries the invite code. The code comes out of the uri's query; without one
 * nothing is sent. A failure of that call ends in the log.
 */
import { ApiClient } from '@/core/net/api-client'
import { log } from '@/core/utils/log'
import { platform } from '@/platform'
import type { InstallParameters } from '@/platform/sdks/analytics'

const CHANNEL = 'channel'

/** Starts the analytics SDK and its link service, which knows through which link the app was installed. */
export async function initUmeng(appKey: string) {
  void platform.analytics.init(appKey, CHANNEL)
  const running = await platform.analytics.startLinkService(appKey, CHANNEL, {
    onLink: link => log('onUmengOnLink', link),
    onInstall: install => void onUmengInstall(install),
    onError: text => log('onUmengInstall onError:', text),
  })
  log('Umeng 超链初始化成功 =', running)
}

/** Credits whoever invited the user. */
async function onUmengInstall({ path, uri, linkParams, installParams }: InstallParameters) {
  const inviteCode = uri && URL.canParse(uri) && new URL(uri).searchParams.get('inviteCode')
  if (!inviteCode) return log('onUmengInstall: inviteCode not found in uri')
  const rawData = JSON.stringify({ path, uri, linkParams, installParams })
  try {
    await ApiClient.user.post('/app/auth/invitation/ulink-launch', { body: { inviteCode, rawData }, encrypt: true })
    log('onUmengInstall: ulink-launch success')
  } catch (error) {
    log('onUmengInstall: ulink-launch failed:', error)
  }
}
