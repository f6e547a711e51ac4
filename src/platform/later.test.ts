import { expect, test } from 'vitest'
import { later } from './later'

test('a service that loads later can be awaited', async () => {
  const service = await later(async () => ({ ask: async () => 'answer' }))
  expect(await service.ask()).toBe('answer')
})
