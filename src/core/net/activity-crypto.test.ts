/*
 * Seals bodies with `ActivityCrypto` and opens them with the sandbox's counterpart, which gets the
 * same path and the sealed headers.
 */
import { expect, test } from 'vitest'
import { openActivityEnvelope } from '../../../sandbox/activity-envelope'
import { ActivityCrypto } from './activity-crypto'

const PATH = '/activity/task-events/acquire'

const open = ({ body, headers }: Awaited<ReturnType<typeof ActivityCrypto.encrypt>>, path = PATH) =>
  openActivityEnvelope(body, path, name => headers[name] ?? '')

// The id is a bigint beyond what a number holds exactly, and must come out as bare digits; a
// missing body is sealed as `null`.
test.each([
  [{ z: 1, a: '金币', id: 9223372036854775807n }, '{"z":1,"a":"金币","id":9223372036854775807}'],
  [undefined, 'null'],
])('the back end opens what was sealed: %#', async (body, text) => {
  expect(open(await ActivityCrypto.encrypt(body, PATH))).toBe(text)
})

test('a sealed request is good for its own path alone, and never the same twice', async () => {
  const [one, other] = await Promise.all([ActivityCrypto.encrypt({}, PATH), ActivityCrypto.encrypt({}, PATH)])
  expect(() => open(one, '/activity/exchange')).toThrow('wrong signature')
  // Headers of one request with the body of another: the signature covers both.
  expect(() => open({ ...one, body: other.body })).toThrow('wrong signature')
  const { version, ...sealed } = JSON.parse(one.body)
  expect(version).toBe('1')
  for (const part of Object.values(sealed)) {
    expect(part).toMatch(/^[\w-]+$/)
    expect(other.body).not.toContain(part)
  }
})
