/*
 * Checks how a mark on one invisible letter spreads over the line breaks inside its word and stops
 * at the break before the next line.
 */
import { expect, test } from 'vitest'
import type { PageLetter } from './page-letters'
import { coveredLetters } from './redact-letters'

test('a word that was recognised letter by letter is covered whole, but not the line below it', () => {
  const letterAt = (text: string, object: number, x: number, y: number): PageLetter => {
    const origin = { x, y }
    const box = { left: x, top: y + 8, right: x + 6, bottom: y }
    return {
      code: text.charCodeAt(0),
      object,
      isInvisible: true,
      box,
      origin,
      angle: 0,
      points: [{ x: x + 3, y: y + 4 }],
    }
  }
  const number = Array.from('4711', (digit, index) => letterAt(digit, index + 1, 100 + 20 * index, 300))
  // The first of these is 50 points left of the last digit and 15 below it, so the line break
  // between them ends the word.
  const below = Array.from('ab', (letter, index) => letterAt(letter, index + 5, 110 + 20 * index, 285))
  // Between widely spaced letters, the module adds line breaks.
  const lineBreak = { ...letterAt('\n', 0, 0, 0), isInvisible: false }
  const letters = [...number, ...below].flatMap(letter => [letter, lineBreak])
  // Only the second digit has its point, (123, 304), in here.
  const mark = [118, 310, 130, 310, 118, 298, 130, 298]
  expect([...coveredLetters(letters, [mark])]).toEqual(expect.arrayContaining(number))
  // The check above would accept extra letters.
  expect(coveredLetters(letters, [mark]).size).toBe(number.length)
})
