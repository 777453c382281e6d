/*
 * Checks how many characters deleting a word removes on either side of the cursor.
 */
import { expect, test } from 'vitest'
import { lengthBeside } from './field-input'

// The bar marks the cursor and is taken out before the call.
test.each([
  ['|one two', 'after', 3],
  ['|a two', 'after', 1],
  ['one| a two', 'after', 2],
  ['one |two', 'after', 3],
  ['one two|', 'before', 3],
  ['one a|', 'before', 1],
  ['one a |two', 'before', 2],
] as const)('in "%s", the word %s the cursor has %i characters', (text, side, length) => {
  expect(lengthBeside(text.replace('|', ''), text.indexOf('|'), side === 'after' ? 1 : -1, true)).toBe(length)
})
