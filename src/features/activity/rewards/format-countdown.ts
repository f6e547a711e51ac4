/**
 * Writes whole seconds as figures of at least two digits; longer ones aren't cut, so formatMinutes
 * makes "100:00" of 6000.
 */
const figures = (...parts: number[]) => parts.map(part => String(part).padStart(2, '0')).join(':')

/** Seconds as in "01:02:05". */
export const formatCountdown = (seconds: number) => figures(Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60)

/** Seconds as in "62:05". */
export const formatMinutes = (seconds: number) => figures(Math.floor(seconds / 60), seconds % 60)
