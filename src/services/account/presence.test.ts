/*
 * Checks that closing the page ends a `whileHere` wait with `Stopped`. The work never settles, so
 * nothing but the closing can end it.
 */
import { afterAll, expect, test } from 'vitest'
import { stack } from '@/core/stack'
import { Stopped } from '@/core/stopped'
import { startApp, stopServers } from '@/testing/start-app'
import { whileHere } from './presence'

afterAll(stopServers)

test('whoever closes the page at once waits for nothing on the one beneath', async () => {
  await startApp()
  const page = stack.show('page', { render: () => null })
  const wait = whileHere(new Promise(() => {}))
  page.close()
  await expect(wait).rejects.toThrow(Stopped)
})
