/** How long something rests before it can be used again. */
export interface CoolDown {
  /** On this phone's clock; 0 when it can be used already. */
  readyAt: number
  /** The seconds until then, as the back end has told them. */
  rest: number
}

export const readCoolDown = (seconds: number | null): CoolDown =>
  seconds && seconds > 0 ? { readyAt: Date.now() + seconds * 1000, rest: seconds } : { readyAt: 0, rest: 0 }

export const secondsUntil = (readyAt: number) => Math.max(0, Math.ceil((readyAt - Date.now()) / 1000))
