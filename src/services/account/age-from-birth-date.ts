/** Whole years, from "1998-05-21", with or without a time, "1998.5.21", or "1998", which counts as that year's first day. */
export function ageFromBirthDate(text: string | null | undefined): number | undefined {
  const date = /^(\d{4})-(\d\d)-(\d\d)(?:$|[T ])/.exec(text ?? '') ?? /^(\d+)\.(\d+)\.(\d+)(?:$|\.)/.exec(text ?? '') ?? /^(\d{4})$/.exec(text ?? '')
  if (!date) return undefined
  const [year, month = 1, day = 1] = date.slice(1).map(Number) as [number, number?, number?]
  const born = new Date(year, month - 1, day)
  const today = new Date()
  const birthday = new Date(today.getFullYear(), born.getMonth(), born.getDate())
  return today.getFullYear() - born.getFullYear() - Number(today < birthday)
}
