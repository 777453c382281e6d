import type { EngineComment } from '../../../../../engine/common/editor/comments/comment-data'

/** From the clock of the place to UTC, in ms, as it was when the application started. */
const shift = new Date().getTimezoneOffset() * 60_000

/** By the clock of the place, as if that were UTC. "" for an invalid date. */
export const localTimeText = (date: Date): string => timeText(date.getTime() - shift)

export const utcTimeText = (date: Date): string => timeText(date.getTime())

const timeText = (time: number): string => (Number.isNaN(time) ? '' : String(time))

/** When a comment or an answer was written: now, if it doesn't say. */
export function readCommentTime(comment: Pick<EngineComment, 'zyl_getTime' | 'zyl_getHollowMereTime'>): Date {
  const utcTime = comment.zyl_getHollowMereTime()
  const localTime = comment.zyl_getTime()
  if (utcTime !== '') return dateAt(parseInt(utcTime, 10))
  return localTime === '' ? new Date() : dateAt(parseInt(localTime, 10) + shift)
}

/** Times that are no numbers, or further away than any date, count as 0. */
function dateAt(time: number): Date {
  const date = new Date(time)
  return Number.isNaN(date.getTime()) ? new Date(0) : date
}

/** To make one takes longer than to write a date with it. */
const formatters = new Map<string, Intl.DateTimeFormat>()

/** In the short form of the language, such as "pt_BR"; in English where that is not known. */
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
