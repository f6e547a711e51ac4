/** Tells listeners that something happened. */
export class Emitter<T = void> {
  readonly #listeners = new Set<(value: T) => void>()

  listen(listener: (value: T) => void): () => void {
    const own = (value: T) => listener(value)   // so that the same function can listen twice
    this.#listeners.add(own)
    return () => {
      this.#listeners.delete(own)
    }
  }

  emit(value: T) {
    for (const listener of [...this.#listeners]) {
      if (!this.#listeners.has(listener)) continue    // an earlier one has ended it
      try {
        listener(value)
      } catch (error) {
        console.error(error)
      }
    }
  }
}
