/*
 * Checks how two macro lists, given as objects or JSON text, are merged if names repeat or a list
 * can't be used.
 */
import { expect, test } from 'vitest'
import { mergeMacros, mergeMacroTexts } from './macro-list'

test("a workbook's own macros come first and take precedence over given macros of the same name", () => {
  const ownMacros = '{"macrosArray":[{"name":"a","value":1},{"value":2}],"current":0}'
  const givenMacros = { macrosArray: [{ name: 'a', value: 3 }, { name: 'b' }, { name: 'b', value: 4 }, null as never] }
  // The second `b` loses to the first, and entries without a name are dropped. The merged list is
  // a new object, so `current` is lost.
  expect(mergeMacroTexts(ownMacros, givenMacros)).toBe('{"macrosArray":[{"name":"a","value":1},{"name":"b"}]}')
})

// Valid JSON that isn't an object, such as 7 or [], counts as a missing list, like broken text.
test.each([
  [undefined, undefined, undefined],
  ['{"macrosArray":[],"current":1}', undefined, { macrosArray: [], current: 1 }],
  ['{broken', '{"macrosArray":[]}', { macrosArray: [] }],
  ['7', '[]', undefined],
  ['{"macrosArray":7}', '{}', { macrosArray: [] }],
])('merging the macro lists %s and %s results in %j', (ownMacros, givenMacros, expected) => {
  expect(mergeMacros(ownMacros, givenMacros)).toEqual(expected)
})
