/** As back ends write a time, which happens to be the Swedish way: 2026-01-31 08:05:09. */
export const timeText = (time: Date | number) => new Date(time).toLocaleString('sv')
