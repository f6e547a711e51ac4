import { locator } from '@/core/locator'
import { ApiClient } from '@/core/net/api-client'
import { stack } from '@/core/stack'
import { AuthService } from '@/services/account/auth-service'
import { ensureLoggedIn } from '@/services/account/ensure-logged-in'
import type { RemoteAppConfig } from '@/services/config/remote-app-config'

/** The floating icon leads to a web page or to the task centre. Somebody who has to log in for that taps again afterwards. */
export function openHomeFloat({ type, value }: NonNullable<RemoteAppConfig['homeFloatIcon']>) {
  const url = type === 'web' ? value ?? '' : undefined
  void logHomeFloatIconClick(url)
  if ((url === undefined || asksForLogin(url)) && !locator.get(AuthService).isLoggedIn) void ensureLoggedIn()
  else if (url === undefined) stack.open('/activity/taskCenter')
  else stack.open('/jsBridgeWebView', { url })
}

const asksForLogin = (url: string) => URL.canParse(url, location.href) && new URL(url, location.href).searchParams.get('needLogin') === 'true'

async function logHomeFloatIconClick(url?: string) {
  const body = {
    opType: 'home_float_icon_click',
    source: 'home',
    sourceDetail: 'home',
    bizType: url === undefined ? 'reward' : 'web',
    bizValue: url ?? '',
    opTime: new Date().toLocaleString('sv'),                   // Sweden writes dates as the back end reads them
  }
  await ApiClient.user.post('/app/log/operation', { body }).catch(() => {})
}
