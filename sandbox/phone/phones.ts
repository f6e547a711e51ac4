import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { WebSocketServer } from 'ws'
import type { ImCloud } from '../im/im-cloud'
import { ImConnection } from '../im/im-connection'

type Answers = Record<string, (data: any) => unknown>

const PATIENCE = 10_000
const LOOK_AGAIN = 100

/** The phones on which the app runs: each holds one connection. */
export class Phones {
  private readonly server = new WebSocketServer({ noServer: true })

  /** `answers` has what phones may ask, by name. */
  constructor(private readonly answers: Answers, private readonly im: ImCloud) {}

  get count() {
    return this.server.clients.size
  }

  /** A web server gives its upgrades here. */
  readonly upgrade = (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    if (request.url !== '/sandbox/phone') return void socket.destroy()
    this.server.handleUpgrade(request, socket, head, phone => {
      const { ask, leave } = this.connect(text => phone.send(text))
      phone.on('message', text => {
        try {
          ask(String(text))
        } catch {
          phone.terminate()
        }
      })
      phone.on('error', () => phone.terminate())
      phone.on('close', leave)
    })
  }

  /** Takes a phone's questions, whatever connects it. Each is answered at once, so that answers and news keep their order. */
  connect(send: (text: string) => void) {
    const im = new ImConnection(this.im, (name, data) => send(JSON.stringify({ name: `im.${name}`, data })))
    const answer = (name: string, data: unknown) => {
      if (name.startsWith('im.')) return im.ask(name.slice(3), data)
      if (!this.answers[name]) throw new Error(`${name} is unknown`)
      return this.answers[name](data)
    }
    const ask = (text: string) => {
      const { id, name, data } = JSON.parse(text)
      try {
        send(JSON.stringify({ id, data: answer(name, data) }))
      } catch (error) {
        send(JSON.stringify({ id, error: String(error) }))
      }
    }
    return { ask, leave: () => im.leave() }
  }

  /** Tells every phone; waits for one that is still starting. Answers how many heard it. */
  async tell(name: string, data?: unknown) {
    for (let waited = 0; !this.count && waited < PATIENCE; waited += LOOK_AGAIN) {
      await new Promise(resolve => setTimeout(resolve, LOOK_AGAIN))
    }
    for (const phone of this.server.clients) phone.send(JSON.stringify({ name, data }))
    return this.count
  }

  hangUp() {
    for (const phone of this.server.clients) phone.terminate()
  }
}
