/** 4503 seconds give "75:03". */
export function formatDuration(seconds: number): string {
  // Minutes never roll over into hours: 75.05 is floored to 75, and the remainder 3 padded to
  // "03".
  const parts = [seconds / 60, seconds % 60]
  return parts.map(part => String(Math.floor(part)).padStart(2, '0')).join(':')
}
