/*
 * Checks that the proxy from `later` survives `await` and lets single methods be replaced.
 */
import { expect, test } from 'vitest'
import { later } from './later'

test('a service that loads later can be awaited', async () => {
  // `await` asks for `then`; the proxy answers undefined, so the service itself comes out.
  const service = await later(async () => ({ ask: async () => 'answer' }))
  expect(await service.ask()).toBe('answer')
})

test('a part of it can be replaced, as by a phone\'s host', async () => {
  const service = later(async () => ({ ask: async () => 'answer', tell: async () => 'told' }))
  service.ask = async () => 'answer of the phone'
  expect([await service.ask(), await service.tell()]).toEqual(['answer of the phone', 'told'])
})
