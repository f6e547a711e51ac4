import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { WebSocketServer, type WebSocket } from 'ws'

type Answers = Record<string, (data: any) => unknown>

const PATIENCE = 10_000
const LOOK_AGAIN = 100

/** The phones on which the app runs: each holds one connection. */
export class Phones {
  private readonly server = new WebSocketServer({ noServer: true })

  /** `answers` has what phones may ask, by name. */
  constructor(private readonly answers: Answers) {}

  get count() {
    return this.server.clients.size
  }

  /** A web server gives its upgrades here. */
  readonly upgrade = (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    if (request.url !== '/sandbox/phone') return void socket.destroy()
    this.server.handleUpgrade(request, socket, head, phone => {
      phone.on('message', text => void this.reply(phone, String(text)).catch(() => phone.terminate()))
      phone.on('error', () => phone.terminate())
    })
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

  private async reply(phone: WebSocket, text: string) {
    const { id, name, data } = JSON.parse(text)
    try {
      const answer = this.answers[name]
      if (!answer) throw new Error(`${name} is unknown`)
      phone.send(JSON.stringify({ id, data: await answer(data) }))
    } catch (error) {
      phone.send(JSON.stringify({ id, error: String(error) }))
    }
  }
}
