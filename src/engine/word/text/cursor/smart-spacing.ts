import { isPunctuation, isSeparator } from '../run/character-classes'
import { elementBefore, elementBehind, type TextPlace } from './text-walk'

/** The text with a blank on each side where it would run into a word. */
export function spacedText(text: string, place: TextPlace): string {
  if (text === '') return text
  const before = !text.startsWith(' ') && isLetter(elementBefore(place)?.element.codePoint) ? ' ' : ''
  const behind = !text.endsWith(' ') && isLetter(elementBehind(place)?.element.codePoint) ? ' ' : ''
  return `${before}${text}${behind}`
}

/** Blanks, signs and the paragraph's end need no distance. */
function isLetter(codePoint: number | undefined): boolean {
  return codePoint !== undefined && codePoint !== 0x20 && !isSeparator(codePoint) && !isPunctuation(codePoint)
}
