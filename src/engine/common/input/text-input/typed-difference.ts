/** What the keyboard has done to a text, as seen from where its caret was. Lengths are in UTF-16 units. */
export interface TypedDifference {
  /** Removed in front of the caret and behind it. */
  readonly before: number
  readonly after: number
  /** Inserted in its place. */
  readonly text: string
  /** The end of the insertion in the new text. */
  readonly caret: number
}

/**
 * Compares a text with what it was. What both begin with, as far as the caret, and what both end with, from the caret
 * on, has stayed; the rest was replaced. No character outside the basic plane is cut in two.
 */
export function typedDifference(old: string, oldCaret: number, text: string, caret: number): TypedDifference {
  const commonStart = Math.min(oldCaret, caret)
  let start = 0
  while (start < commonStart && old[start] === text[start]) start++
  if (splitsPair(old, start) || splitsPair(text, start)) start--

  const commonEnd = Math.min(old.length - oldCaret, text.length - caret)
  let end = 0
  while (end < commonEnd && old.at(-1 - end) === text.at(-1 - end)) end++
  if (splitsPair(old, old.length - end) || splitsPair(text, text.length - end)) end--

  return {
    before: oldCaret - start,
    after: old.length - end - oldCaret,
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
