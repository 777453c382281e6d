/** Dates in PDF files, such as D:20240501123000+02'00'. Times are in ms since 1970 UTC. */

const two = (value: number): string => String(value).padStart(2, '0')

const minutesPerHour = 60

/** Returns a date in the local time zone, or "" for an invalid time. */
export function formatPdfDate(milliseconds: number | string): string {
  const date = new Date(Number(milliseconds))
  if (Number.isNaN(date.getTime())) return ''
  const parts = [date.getMonth() + 1, date.getDate(), date.getHours(), date.getMinutes(), date.getSeconds()]
  const offset = -date.getTimezoneOffset()
  const sign = offset > 0 ? '+' : offset < 0 ? '-' : 'Z'
  const [hours, minutes] = [Math.floor(Math.abs(offset) / minutesPerHour), Math.abs(offset) % minutesPerHour]
  const year = String(date.getFullYear()).padStart(4, '0')
  return `D:${year}${parts.map(two).join('')}${sign}${two(hours)}'${two(minutes)}'`
}

/** Parses a date. Returns undefined if the date or the time isn't complete. */
export function parsePdfDate(text: string): number | undefined {
  const found = /D:(\d{4})(\d{2})(\d{2})(\d{2})(\d{2})(\d{2})([Z+-]?)(\d{2})?'?(\d{2})?/.exec(text)
  if (!found) return undefined
  const [year = 0, month = 0, day = 0, hours = 0, minutes = 0, seconds = 0] = found.slice(1, 7).map(Number)
  const sign = found[7] === '+' ? -1 : found[7] === '-' ? 1 : 0
  const offset = sign * (Number(found[8] ?? 0) * minutesPerHour + Number(found[9] ?? 0))
  const date = new Date(0)
  date.setUTCFullYear(year, month - 1, day)
  date.setUTCHours(hours, minutes + offset, seconds)
  return Number.isNaN(date.getTime()) ? undefined : date.getTime()
}
