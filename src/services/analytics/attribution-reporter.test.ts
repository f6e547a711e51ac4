/*
 * Starts the app without a vendor id, delivers one later and reads the reports from the bodies
 * passed to `fetch`.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { locator } from '@/core/locator'
import { startApp, stopServers } from '@/testing/start-app'
import { DeviceConfigService } from '../config/device-config-service'
import { AttributionReporter } from './attribution-reporter'

afterAll(stopServers)

test('a vendor id that comes late is in the only report of the installation, and in those after it', async () => {
  const fetch = vi.spyOn(globalThis, 'fetch')
  const reports = () => fetch.mock.calls.filter(([url]) => String(url).endsWith('/appLog')).map(([, request]) => JSON.parse(String(request!.body)))
  const { phone } = await startApp(phone => {
    phone.vendorToken = undefined
    phone.stored.set('com.norvek.quorrima_xj_agreement_accepted', true)
  })
  await expect.poll(() => locator.get(DeviceConfigService).config).toBeDefined()
  phone.vendorTokens.emit('late')
  // The activation waits for the id, so its report already carries "late".
  await expect.poll(reports).toMatchObject([{ a_type: '1', device_id: 'late' }])
  // The stored mark makes this second call return early. The login report still goes out, which
  // leaves two reports in all.
  await AttributionReporter.reportActivation()
  await AttributionReporter.reportLogin('7')
  expect(reports()).toMatchObject([{ a_type: '1' }, { a_type: '2', device_id: 'late', user_id: '7' }])
})
