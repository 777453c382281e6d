/** What the keyboard has done to a text, as seen from what was selected there. Lengths are in UTF-16 units. */
export interface TypedDifference {
  /** Removed in front of the selection and behind it; the selected text has gone as well. */
  readonly before: number
  readonly after: number
  /** Inserted in its place. */
  readonly text: string
  /** The end of the insertion in the new text. */
  readonly caret: number
}

/** `start` and `end` are equal where a caret stands. */
export interface SelectedText {
  readonly text: string
  readonly start: number
  readonly end: number
}

/**
 * Compares a text with what it was. What both begin with, as far as the caret, and what both end with, from the caret
 * on, has stayed; the rest was replaced. No character outside the basic plane is cut in two.
 */
export function typedDifference(old: SelectedText, text: string, caret: number): TypedDifference {
  const commonStart = Math.min(old.start, caret)
  let start = 0
  while (start < commonStart && old.text[start] === text[start]) start++
  if (splitsPair(old.text, start) || splitsPair(text, start)) start--

  // The new caret is no bound here: input methods first put it behind the whole word, and then where it belongs.
  const commonEnd = Math.min(old.text.length - old.end, text.length - start)
  let end = 0
  while (end < commonEnd && old.text.at(-1 - end) === text.at(-1 - end)) end++
  if (splitsPair(old.text, old.text.length - end) || splitsPair(text, text.length - end)) end--

  return {
    before: old.start - start,
    after: old.text.length - end - old.end,
    text: text.slice(start, text.length - end),
    caret: text.length - end,
  }
}

/** Whether the position lies between the two halves of a character. */
function splitsPair(text: string, position: number): boolean {
  return isHighSurrogate(text, position - 1) && isLowSurrogate(text, position)
}

export const isHighSurrogate = (text: string, index: number) => (text.charCodeAt(index) & 0xfc00) === 0xd800
export const isLowSurrogate = (text: string, index: number) => (text.charCodeAt(index) & 0xfc00) === 0xdc00
