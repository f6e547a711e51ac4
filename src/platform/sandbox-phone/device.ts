/*
 * Passes each vendor id that the sandbox tells on to the listener.
 */
import { sandbox } from './sandbox-line'

export const device = {
  onVendorToken: (listener: (token: string) => void) => sandbox.told<string>('vendorId').listen(listener),
}
