/** When something can be used again, for an answer that tells the seconds until then. 0 when it can be used already. */
export const readyIn = (seconds: number | null) => seconds && seconds > 0 ? Date.now() + seconds * 1000 : 0

export const secondsUntil = (readyAt: number) => Math.max(0, Math.ceil((readyAt - Date.now()) / 1000))
