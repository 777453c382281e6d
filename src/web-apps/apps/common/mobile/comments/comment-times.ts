import type { EngineComment } from '../../../../../engine/common/editor/comments/comment-data'

/** Difference from local time to UTC when the application started, in ms. */
const shift = new Date().getTimezoneOffset() * 60_000

/** Returns the local time as if it were UTC, in ms since 1970, or an empty string for an invalid date. */
export const localTimeText = (date: Date): string => timeText(date.getTime() - shift)

export const utcTimeText = (date: Date): string => timeText(date.getTime())

const timeText = (time: number): string => (Number.isNaN(time) ? '' : String(time))

/** Returns when a comment or reply was written, or the current time if it has no date. */
export function readCommentTime(comment: Pick<EngineComment, 'zyl_getTime' | 'zyl_getHollowMereTime'>): Date {
  const utcTime = comment.zyl_getHollowMereTime()
  const localTime = comment.zyl_getTime()
  if (utcTime !== '') return dateAt(parseInt(utcTime, 10))
  return localTime === '' ? new Date() : dateAt(parseInt(localTime, 10) + shift)
}

/** Returns the date for a time in ms since 1970. Times that are not numbers or are out of range count as 0. */
function dateAt(time: number): Date {
  const date = new Date(time)
  return Number.isNaN(date.getTime()) ? new Date(0) : date
}

/** Formatters by language. They are kept because creating one takes longer than formatting a date. */
const formatters = new Map<string, Intl.DateTimeFormat>()

/** Returns the date and time in the short form of a language, such as "pt_BR", or in English if it is unknown. */
export function formatCommentDate(date: Date, language = 'en'): string {
  let formatter = formatters.get(language)
  if (!formatter) formatters.set(language, (formatter = createFormatter(language)))
  return formatter.format(date)
}

function createFormatter(language: string): Intl.DateTimeFormat {
  const style = { dateStyle: 'short', timeStyle: 'short' } as const
  try {
    return new Intl.DateTimeFormat((language || 'en').replace('_', '-').toLowerCase(), style)
  } catch {
    return new Intl.DateTimeFormat('en', style)
  }
}
