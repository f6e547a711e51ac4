/** The day on this phone, as in "2026-01-05". Such texts sort by day. */
export function todayDateText() {
  const now = new Date()
  return [now.getFullYear(), now.getMonth() + 1, now.getDate()].map(part => String(part).padStart(2, '0')).join('-')
}
