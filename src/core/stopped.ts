/** Ends what a tap has begun, without a fault. The person reads the message, if there is one. */
export class Stopped extends Error {
  override readonly name: string = 'Stopped'
}
