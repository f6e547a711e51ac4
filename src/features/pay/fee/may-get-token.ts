import { settings } from '@/settings'

/** Whether the user's token may go to an address that an answer has named: to the back ends' hosts and those in `.env`, and never in the clear over a network. */
export function mayGetToken(address: string): boolean {
  const { userApi, merchantApi, activityApi, payHosts } = settings
  const hosts = [userApi, merchantApi, activityApi].map(api => new URL(api, location.href).host)
  try {
    const { protocol, origin, host } = new URL(address)
    return (protocol === 'https:' || origin === location.origin) && [...hosts, ...payHosts.split(/[\s,]+/)].includes(host)
  } catch {
    return false                                       // no whole address
  }
}
