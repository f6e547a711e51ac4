import { locator } from '@/core/locator'
import { DeviceConfigService } from '@/services/config/device-config-service'

/** A publisher who sends their contact asks for the user's: both see them once the user agrees. Else the contact is given away. */
export const needsContactConsent = () => locator.find(DeviceConfigService)?.config?.imContactConsentSwitch === 1
