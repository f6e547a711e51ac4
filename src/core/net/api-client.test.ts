import { createServer, type IncomingHttpHeaders, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { ApiClient } from './api-client'
import type { Environment } from './header-interceptor'
import { HttpError, NoAnswerError, send } from './http'
import { idValue } from './json'
import { path } from './path'
import type { Session } from './session'

interface Received {
  method: string
  url: string
  headers: IncomingHttpHeaders
  body: string
}

/**
 * What is left out becomes status 200, the JSON type and an empty body.
 */
interface Reply {
  status?: number
  type?: string
  body?: string
}

const envelope = (value: unknown): Reply => ({ body: JSON.stringify(value) })

let server: Server
let base: string
let received: Received[]
let answer: (request: Received) => Reply | undefined

beforeAll(async () => {
  server = createServer(async (incoming, response) => {
    const request = { method: incoming.method!, url: incoming.url!, headers: incoming.headers, body: await text(incoming) }
    received.push(request)
    const reply = answer(request)
    // The connection stays open, so the client has to give up by itself.
    if (!reply) return                       // never answers
    response.writeHead(reply.status ?? 200, { 'Content-Type': reply.type ?? 'application/json; charset=utf-8' })
    response.end(reply.body)
  }).listen(0)
  // Port 0 lets the system choose, and the address can be read only once the server listens.
  await new Promise(resolve => server.once('listening', resolve))
  base = `http://localhost:${(server.address() as AddressInfo).port}/api`
})
afterAll(() => {
  // Requests that were never answered would keep `close` from finishing.
  server.closeAllConnections()
  server.close()
})

const env: Environment = {
  packageName: 'com.norvek.quorrima', headerVersion: '1.4', channelCode: 'vivo 渠道', userAgent: 'Android 14',
  buildUserAgent: async () => {}, deviceId: async () => 'vaid-1',
}

let token: string
/**
 * Renewing gives 'new' unless a test queues something else.
 */
const session = { login: 1, token: () => token, refresh: vi.fn(async () => token = 'new'), expired: vi.fn() } satisfies Session

beforeEach(() => {
  received = []
  token = 'old'
  // Forgets the calls but keeps what `refresh` does.
  vi.clearAllMocks()
  ApiClient.user.init(base, env, () => session)
})

// Both 200 and 0 mean success, and missing data becomes null. JSON that is no object is handed on
// as it is.
test.each<[unknown, unknown]>([
  [{ code: 200, data: null }, null],
  [{ code: 0 }, null],
  [{ code: 200, msg: '', data: [1] }, [1]],
  [[1, 2], [1, 2]],
  [7, 7],
  [null, null],
])('the reply %j answers %j', async (reply, data) => {
  answer = () => envelope(reply)
  expect(await ApiClient.user.get('/x')).toEqual(data)
})

// Without a code it is -1 with a general text. `msg` goes before `message`, even when it is empty.
// A code that is no number, or a `msg` that is no string, is not taken for an envelope.
test.each<[unknown, string]>([
  [{ data: 5 }, 'ApiException(-1): 请求失败'],
  [{ code: null, msg: null }, 'ApiException(-1): 请求失败'],
  [{ code: 500, msg: '甲', message: '乙' }, 'ApiException(500): 甲'],
  [{ code: 500, message: '乙' }, 'ApiException(500): 乙'],
  [{ code: 500, msg: '' }, 'ApiException(500): '],
  [{ code: 6002, msg: '资质不符' }, 'ApiException(6002): 资质不符'],
  [{ code: '200' }, 'TypeError: the reply is no envelope'],
  [{ code: 200, msg: 5 }, 'TypeError: the reply is no envelope'],
])('the reply %j fails with %s', async (reply, error) => {
  answer = () => envelope(reply)
  expect(String(await ApiClient.user.get('/x').catch((reason: unknown) => reason))).toBe(error)
})

test('ids of 64 bits arrive and leave exactly', async () => {
  const id = '9223372036854775807'
  // Written by hand, because a number literal would be rounded to 9223372036854775808 before it
  // was sent.
  answer = () => ({ body: `{"code":200,"data":{"id":${id},"small":7,"price":0.12345678901234567,"text":"${id}"}}` })
  const data = await ApiClient.user.get('/x') as Record<string, unknown>
  // Only the integer that a number cannot hold becomes a bigint; the string of the same digits
  // stays a string.
  expect(data).toEqual({ id: BigInt(id), small: 7, price: 0.12345678901234567, text: id })

  // '7' leaves as a number, but '007' stays text, since its zeros would be lost. A field that is
  // undefined is left out.
  await ApiClient.user.post('/x', { body: { projectId: idValue(String(data.id)), echo: data.id, small: idValue('7'), code: idValue('007'), none: undefined } })
  expect(received.at(-1)!.body).toBe(`{"projectId":${id},"echo":${id},"small":7,"code":"007"}`)
})

test('a request carries the app, the channel, the device and the token', async () => {
  answer = () => envelope({ code: 200 })
  await ApiClient.user.post('/x', { query: { phone: '1 3', none: undefined } })
  // Header values must be plain ASCII, so the two Chinese characters of the channel are
  // percent-encoded, while its space stays.
  expect(received[0]).toMatchObject({
    method: 'POST',
    url: '/api/x?phone=1+3',
    headers: {
      'content-type': 'application/json; charset=utf-8', 'accept': 'application/json', 'x-package-name': 'com.norvek.quorrima',
      'x-channel-code': 'vivo %E6%B8%A0%E9%81%93', 'x-platform-code': 'ANDROID', 'x-app-version': '1.4', 'user-agent': 'Android 14', 'x-device-id': 'vaid-1',
      'authorization': 'Bearer old',
    },
  })
  const form = new FormData()
  form.set('file', new Blob(['x']), 'x.png')
  await ApiClient.user.upload('/x', form)
  // The form's own content type has to be sent, because it names the boundary between the parts.
  expect(received[1]!.headers['content-type']).toMatch(/^multipart\/form-data; boundary=/)
})

test('without a login nothing is added, and the session takes no notice of the reply', async () => {
  for (const reply of [envelope({ code: 401, msg: '未登录' }), envelope({ code: 2006, msg: '过期' })]) {
    answer = () => reply
    await expect(ApiClient.user.post('/x', { needAuth: false })).rejects.toMatchObject({ message: expect.stringMatching('未登录|过期') })
  }
  // The same refusal as an HTTP status, where no envelope is there to be read.
  answer = () => ({ status: 401 })
  await expect(ApiClient.user.put('/x', { needAuth: false })).rejects.toEqual(new HttpError(401))
  expect(received[0]!.headers.authorization).toBeUndefined()
  expect([session.refresh, session.expired].flatMap(spy => spy.mock.calls)).toEqual([])
})

test('after a refresh each request is tried again for itself', async () => {
  // All three are refused with the old token, `/b` by status and the others by code. With the new
  // one `/a` meets a 503, which must fail it alone.
  answer = ({ headers, url }) => {
    if (headers.authorization === 'Bearer old') return url === '/api/b' ? { status: 401 } : envelope({ code: 401 })
    return url === '/api/a' ? { status: 503 } : envelope({ code: 200, data: url })
  }
  const outcomes = await Promise.allSettled(['/a', '/b', '/c'].map(where => ApiClient.user.get(where)))
  expect(outcomes).toMatchObject([{ reason: expect.any(NoAnswerError) }, { value: '/api/b' }, { value: '/api/c' }])
  expect(session.expired).not.toHaveBeenCalled()
})

test('a new token that has expired too is renewed again, once', async () => {
  const { refresh } = session
  for (const next of ['second', 'third']) refresh.mockImplementationOnce(async () => token = next)
  answer = ({ headers }) => envelope(headers.authorization === 'Bearer third' ? { code: 200, data: 'seen' } : { code: 401, msg: '未登录' })
  expect(await ApiClient.user.get('/x')).toBe('seen')

  answer = () => envelope({ code: 401, msg: '未登录' })
  await expect(ApiClient.user.get('/x')).rejects.toMatchObject({ code: 401, message: '未登录' })
  // Three each: the first call goes out with 'old', 'second' and 'third'; the next with 'third'
  // and twice with 'new', and then gives up.
  expect(received).toHaveLength(6)
})

test('the code 2006 ends the session, with a text of our own', async () => {
  answer = () => envelope({ code: 2006, msg: 'token kicked' })
  // The caller gets the code 20006 and a text of the client's, not the server's 2006 and 'token
  // kicked'.
  await expect(ApiClient.user.get('/x')).rejects.toMatchObject({ code: 20006, message: '登录已过期，请重新登录' })
  expect(session.expired).toHaveBeenCalledOnce()
  expect(session.refresh).not.toHaveBeenCalled()
})

test.each([401, 2006])('a late %i to an earlier login neither ends the present one nor is tried again with it', async code => {
  answer = () => {
    // Another login takes place while the request is being answered, so the refusal belongs to a
    // session that is gone.
    session.login++
    token = 'another account\'s'
    return envelope({ code })
  }
  await expect(ApiClient.user.get('/x')).rejects.toThrow('登录已过期，请重新登录')
  // A second request would have carried the other account's token.
  expect(received).toHaveLength(1)
  expect([session.refresh, session.expired].flatMap(spy => spy.mock.calls)).toEqual([])
})

test('a refresh that gets no answer leaves the session as it was', async () => {
  answer = () => envelope({ code: 401 })
  // Failing to reach the server says nothing about the login, so the caller gets this error and
  // nobody is logged out.
  session.refresh.mockRejectedValueOnce(new NoAnswerError('no connection'))
  await expect(ApiClient.user.get('/x')).rejects.toThrow('no connection')
  expect(session.expired).not.toHaveBeenCalled()
})

// A 404 is a refusal, but a 502 counts as no answer, and so does a body that cannot be read as
// JSON, though its status is 200. An empty body is null.
test.each<[string, Reply | undefined, unknown]>([
  ['a page instead of JSON', { type: 'text/html', body: '<h1>Login</h1>' }, NoAnswerError],
  ['nothing', { body: '' }, null],
  ['broken JSON', { body: '{"code":' }, NoAnswerError],
  ['a refusal', { status: 404 }, HttpError],
  ['a failing server', { status: 502, type: 'text/html' }, NoAnswerError],
  ['silence', undefined, NoAnswerError],
])('%s in reply', async (_, reply, outcome) => {
  answer = () => reply
  const sent = send({ method: 'GET', url: base, headers: {} }, 100)
  if (outcome === null) expect(await sent).toBeNull()
  else await expect(sent).rejects.toBeInstanceOf(outcome)
})

test('a request that waits for the code of its envelope has found no answer', async () => {
  // `doMock` is not hoisted and acts on later imports only, so the module fails when the client
  // loads it for this request.
  vi.doMock('./activity-crypto', () => {
    throw new Error('no connection')
  })
  await expect(ApiClient.activity.post('/exchange', { encrypt: true })).rejects.toThrow(NoAnswerError)
  vi.doUnmock('./activity-crypto')
})

test('a value stays one segment of a path', () => {
  // Dots within a segment are harmless and stay, while `?`, `=` and `#` are encoded, or they would
  // end the path.
  expect(path`/detail/${'a..b?c=1#d'}/${5n}`).toBe('/detail/a..b%3Fc%3D1%23d/5')
  // The percent sign is encoded itself, so that decoding once gives back `%2e%2e` and not `..`.
  expect(path`/detail/${'%2e%2e'}`).toBe('/detail/%252e%252e')
  // These would climb, vanish or split into more segments, so they throw. The second argument of
  // `expect` names the one that did not.
  for (const way of ['..', '.', '', '../customer/10005', 'a/b', '..\\auth']) expect(() => path`/detail/${way}`, way).toThrow(TypeError)
})
