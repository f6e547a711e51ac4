/** A time of today as 09:05, another day as 5月3日 or 2023年12月1日; what is no date stays as it is. */
export function formatContactTime(text: string): string {
  const [, day, clock = '00:00'] = /^(\d{4}-\d\d-\d\d)(?:[T ](.+))?$/.exec(text.trim()) ?? []
  const time = new Date(`${day}T${clock}`)
  if (isNaN(time.getTime())) return text
  const now = new Date()
  if (time.toDateString() === now.toDateString()) return time.toTimeString().slice(0, 5)
  const date = `${time.getMonth() + 1}月${time.getDate()}日`
  return time.getFullYear() === now.getFullYear() ? date : `${time.getFullYear()}年${date}`
}
