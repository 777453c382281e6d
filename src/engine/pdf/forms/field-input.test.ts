import { expect, test } from 'vitest'
import { lengthBeside } from './field-input'

test.each([
  ['|one two', 1, 3],
  ['|a two', 1, 1],
  ['one| a two', 1, 2],
  ['one |two', 1, 3],
  ['one two|', -1, 3],
  ['one a|', -1, 1],
  ['one a |two', -1, 2],
] as const)('%s: a word in direction %i has %i characters', (text, direction, length) => {
  expect(lengthBeside(text.replace('|', ''), text.indexOf('|'), direction, true)).toBe(length)
})
