export type PermissionStatus = 'granted' | 'denied'

export interface Permissions {
  notificationStatus(): Promise<PermissionStatus>
  /** Shows the system's own prompt; no answer counts as denied. */
  requestNotification(): Promise<PermissionStatus>
  requestCamera(): Promise<PermissionStatus>
  /** Whether the system lets the app post notifications; unknown counts as yes. */
  queryPushEnabled(): Promise<boolean | undefined>
  /** Answers whether there was something to open. */
  openPushSettings(): Promise<boolean>
}

const statusOf = (granted: boolean): PermissionStatus => granted ? 'granted' : 'denied'
const hasNotifications = () => 'Notification' in window

export const browserPermissions: Permissions = {
  async notificationStatus() {
    return statusOf(hasNotifications() && Notification.permission === 'granted')
  },
  async requestNotification() {
    return statusOf(hasNotifications() && await Notification.requestPermission() === 'granted')
  },
  async requestCamera() {
    try {
      const stream = await navigator.mediaDevices.getUserMedia({ video: true })
      for (const track of stream.getTracks()) track.stop()
      return 'granted'
    } catch {
      return 'denied'
    }
  },
  async queryPushEnabled() {
    return hasNotifications() ? Notification.permission !== 'denied' : undefined
  },
  /** A browser has no page for it that an app may open, and asks only once. */
  async openPushSettings() {
    if (!hasNotifications() || Notification.permission !== 'default') return false
    await this.requestNotification()
    return true
  },
}
