/** Escapes and marks text for Markdown. */

const specialSigns = /[\\`*_[\]<>&~|#]/g
/** Characters that begin a list, a heading or a rule at the start of a line. */
const lineStarts = /^([-+=]|\d{1,9}(?=[.)](\s|$)))/

/** Escapes one line of text, or the rest of one. */
export function escapeMarkdown(text: string, isAtLineStart: boolean): string {
  const escaped = text.replace(specialSigns, '\\$&')
  if (!isAtLineStart) return escaped
  return escaped.replace(lineStarts, start => (/\d/.test(start) ? `${start}\\` : `\\${start}`))
}

const isBlank = (sign: string): boolean => sign === '' || /\s/u.test(sign)
const isPunctuation = (sign: string): boolean => /[\p{P}\p{S}]/u.test(sign)

/**
 * Whether Markdown recognises a marker around the text. This depends on the adjacent characters: bold text that ends
 * with a quotation mark, for example, can't be followed by a letter.
 */
export function isMarkerRead(text: string, before: string, behind: string): boolean {
  const [first = '', last = ''] = [Array.from(text)[0], Array.from(text).at(-1)]
  const opens = !isBlank(first) && (!isPunctuation(first) || isBlank(before) || isPunctuation(before))
  const closes = !isBlank(last) && (!isPunctuation(last) || isBlank(behind) || isPunctuation(behind))
  return opens && closes
}

/** Returns the marker for code, which is longer than any row of backticks in the code. */
export function codeFence(text: string, shortest: number): string {
  const runs = text.match(/`+/g) ?? []
  return '`'.repeat(Math.max(shortest, ...runs.map(run => run.length + 1)))
}

/**
 * Puts a marker before and after a text, or only one of them if `mode` is "open" or "close". White space at the edges
 * of the text stays outside. A text of only white space never gets both markers.
 */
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
