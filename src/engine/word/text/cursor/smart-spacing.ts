import { isPunctuation, isSeparator } from '../run/character-classes'
import { elementBefore, elementBehind, type TextPlace } from './text-walk'

/** Returns the text with a space on each side where it would otherwise touch a word. */
export function spacedText(text: string, place: TextPlace): string {
  if (text === '') return text
  const before = !text.startsWith(' ') && isLetter(elementBefore(place)?.element.codePoint) ? ' ' : ''
  const behind = !text.endsWith(' ') && isLetter(elementBehind(place)?.element.codePoint) ? ' ' : ''
  return `${before}${text}${behind}`
}

/** Whether the character is part of a word. Spaces, punctuation and the paragraph's end aren't. */
function isLetter(codePoint: number | undefined): boolean {
  return codePoint !== undefined && codePoint !== 0x20 && !isSeparator(codePoint) && !isPunctuation(codePoint)
}
