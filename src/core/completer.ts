/** A promise that is completed from outside, once; later values are ignored. */
export class Completer<T> {
  #complete!: (value: T) => void
  #done = false
  readonly promise = new Promise<T>(resolve => {
    this.#complete = resolve
  })

  get done() {
    return this.#done
  }

  complete(value: T) {
    this.#done = true
    this.#complete(value)
  }
}

/** A one-shot signal that can be renewed: whoever waits on the old one gets a last value, newcomers wait on the new one. */
export class RenewableSignal<T> {
  #current = new Completer<T>()

  /** Ends with the signal that is current now, also when it is renewed meanwhile. */
  get next(): Promise<T> {
    return this.#current.promise
  }

  complete(value: T) {
    this.#current.complete(value)
  }

  renew(lastValue: T) {
    this.#current.complete(lastValue)
    this.#current = new Completer()
  }
}
