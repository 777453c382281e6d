/** How text has to be written so that Markdown means nothing else by it. */

const specialSigns = /[\\`*_[\]<>&~|#]/g
/** At the start of a line, these begin lists, headings and rules. */
const lineStarts = /^([-+=]|\d{1,9}(?=[.)]))/

/** One line, or the rest of one. */
export function escapeMarkdown(text: string, isAtLineStart: boolean): string {
  const escaped = text.replace(specialSigns, '\\$&')
  if (!isAtLineStart) return escaped
  return escaped.replace(lineStarts, start => (/\d/.test(start) ? `${start}\\` : `\\${start}`))
}

const isBlank = (sign: string): boolean => sign === '' || /\s/u.test(sign)
const isPunctuation = (sign: string): boolean => /[\p{P}\p{S}]/u.test(sign)

/**
 * Whether a marker round the text is read as one. The signs beside it count: a quotation mark at the edge of bold text, with a letter
 * outside, ends the marker's meaning.
 */
export function isMarkerRead(text: string, before: string, behind: string): boolean {
  const [first = '', last = ''] = [Array.from(text)[0], Array.from(text).at(-1)]
  const opens = !isBlank(first) && (!isPunctuation(first) || isBlank(before) || isPunctuation(before))
  const closes = !isBlank(last) && (!isPunctuation(last) || isBlank(behind) || isPunctuation(behind))
  return opens && closes
}

/** A fence or marker of code is longer than all that stand in it. */
export function codeFence(text: string, shortest: number): string {
  const runs = text.match(/`+/g) ?? []
  return '`'.repeat(Math.max(shortest, ...runs.map(run => run.length + 1)))
}

/** White space at the edges stays outside of the marker. A text of white space gets none. */
export function wrapWithMarker(text: string, marker: string, mode?: string): string {
  const core = text.trim()
  const start = core === '' ? -1 : text.indexOf(core)
  const end = core === '' ? 0 : start + core.length
  if (mode === 'open') {
    return start < 0 ? text + marker : text.slice(0, start) + marker + text.slice(start)
  }
  if (mode === 'close') return text.slice(0, end) + marker + text.slice(end)
  return start < 0 ? text : text.slice(0, start) + marker + core + marker + text.slice(end)
}
