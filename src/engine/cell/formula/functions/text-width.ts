/** Lengths of texts in characters, or in bytes as older East Asian systems store them. */
import { eastAsianWriting } from '../../format/numbers/cjk-numerals'
import { currentLocale } from '../../format/numbers/locales'

export interface TextMeasure {
  lengthOf(text: string): number
  /** Returns the number of characters from `start` on that fit into `length`. */
  countThatFit(text: string, start: number, length: number): number
}

export const characters: TextMeasure = {
  lengthOf: text => text.length,
  countThatFit: (text, start, length) => Math.max(0, Math.min(Math.floor(length), text.length - start)),
}

/**
 * Counts two for each character with a code above 255 if the user's language is Chinese, Japanese or Korean. Otherwise
 * each character counts as one.
 */
export const bytes: TextMeasure = {
  lengthOf: text => (hasWideCharacters() ? widthOf(text) : text.length),
  countThatFit(text, start, length) {
    if (!hasWideCharacters()) return characters.countThatFit(text, start, length)
    let rest = length
    let end = start
    while (end < text.length && rest >= widthAt(text, end)) rest -= widthAt(text, end++)
    return end - start
  },
}

function hasWideCharacters(): boolean {
  return eastAsianWriting(currentLocale().tag) !== undefined
}

function widthAt(text: string, index: number): number {
  return text.charCodeAt(index) > 255 ? 2 : 1
}

function widthOf(text: string): number {
  let width = 0
  for (let i = 0; i < text.length; i++) width += widthAt(text, i)
  return width
}
