/** The Swedish way is the back ends' too: 2026-01-31 08:05:09. */
export const timeText = (time: Date | number) => new Date(time).toLocaleString('sv')
export const dateText = (time: Date | number = Date.now()) => timeText(time).slice(0, 10)
