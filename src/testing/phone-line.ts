import { setImmediate as soon } from 'node:timers'        // also where a test has taken the clock
import { Line, type Wire, type WireEvents } from '@/platform/sandbox-phone/line'
import type { Phones } from '../../sandbox/phone/phones'

/** A phone's line to the sandbox, without sockets. What is under way when it is cut is lost, as on a real one. */
export class PhoneLine {
  readonly line: Line
  private isCut = false
  private wire?: Wire

  /** Another one answers after a restart of the sandbox. */
  constructor(public phones: Phones) {
    this.line = new Line(events => this.wire = this.dial(events))
  }

  cut() {
    this.isCut = true
    this.wire?.close()
  }

  restore() {
    this.isCut = false
    this.line.connect()
  }

  private dial({ opened, heard, closed }: WireEvents): Wire {
    let isAlive = true
    const arrives = (what: () => void) => soon(() => isAlive && what())
    const { ask, leave } = this.phones.connect(text => arrives(() => heard(text)))
    const close = () => {
      if (!isAlive) return
      isAlive = false
      leave()
      closed()
    }
    arrives(() => this.isCut ? close() : opened())
    return { send: text => arrives(() => ask(text)), close }
  }
}
