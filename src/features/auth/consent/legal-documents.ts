import { locator } from '@/core/locator'
import { stack } from '@/core/stack'
import { DeviceConfigService } from '@/services/config/device-config-service'
import { settings } from '@/settings'

type DocumentKey = 'userAgreementUrl' | 'privacyPolicyUrl' | 'personalInfoCollectionUrl' | 'personalInfoSharingUrl'

/** Where a document stands while the configuration names no other place. */
const fallbackIds: Record<DocumentKey, string> = {
  userAgreementUrl: '577c3a7dea7070dd8a08ee6b5ee21a66',
  privacyPolicyUrl: '14a113088e364ddab2c6cb127f55adeb',
  personalInfoCollectionUrl: '1259e65b44ee2553bb2344c29aeeab02',
  personalInfoSharingUrl: '610e41c085b807288e89be7e33c27458',
}

const configured = (key: DocumentKey) => locator.get(DeviceConfigService).config?.[key]

function open(url: string | null | undefined, title: string) {
  if (url) stack.open('/webView', { url, title })
}

export const openPrivacyAgreement = () => open(configured('privacyPolicyUrl'), '隐私协议')
export const openUserAgreement = () => open(configured('userAgreementUrl'), '用户服务协议')

/** Before the consent there may be no configuration yet, but the documents must open all the same. */
export const openDocument = (key: DocumentKey, title: string) =>
  open(configured(key) || `${settings.webHost}/api/app/protocol/${fallbackIds[key]}.html`, title)
