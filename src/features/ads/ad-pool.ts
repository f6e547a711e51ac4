import { Controller } from '@/core/controller'
import { log } from '@/core/utils/log'

/** The numbers of the ad views that show an ad, oldest first. */
export class AdPool extends Controller {
  private numbers: number[] = []

  get size() {
    return this.numbers.length
  }

  add(number: number) {
    this.numbers = [...this.numbers, number]
  }

  release(number: number) {
    if (!this.numbers.includes(number)) return
    this.numbers = this.numbers.filter(held => held !== number)
    log(`[AdPool] release #${number}, 池=[${this.numbers.join(',')}], size=${this.size}`)
  }
}
