/*
 * Checks what `launchOf` makes of an address: nothing, a shortcut, or a link that keeps its query
 * untouched, long digits and escapes included.
 */
import { expect, it } from 'vitest'
import { launchOf } from './launches'

it.each([
  ['/', {}],
  ['/?utm=1', {}],
  ['/?shortcut=HOT_JOBS', { shortcut: 'HOT_JOBS' }],
  ['/job/detail?id=42', { link: 'app:///job/detail?id=42' }],
  ['/job/detail?jobId=9007199254740993&x=%2F', { link: 'app:///job/detail?jobId=9007199254740993&x=%2F' }],
])('%s opens %o', (address, launch) => {
  expect(launchOf(`https://app.test${address}`)).toEqual(launch)
})
