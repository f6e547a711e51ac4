import { settings } from '@/settings'

/** Whose pages may call the app: they can read the login and start payments. */
export function allowedOrigins(): string[] {
  const { userApi, merchantApi, activityApi, webHost, webOrigins } = settings
  const addresses = [userApi, merchantApi, activityApi, webHost, ...webOrigins.split(/[\s,]+/).filter(Boolean)]
  const origins = addresses.map(address => new URL(address, location.href).origin)
  return [...new Set(origins)].filter(origin => origin !== 'null')       // any sandboxed page calls itself that
}

export const isFromService = (address: string) => allowedOrigins().includes(new URL(address).origin)
