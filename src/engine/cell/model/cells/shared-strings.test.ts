/*
 * Checks that interning finds equal texts and runs again, while appending gives a new id even to a
 * duplicate.
 */
import { expect, test } from 'vitest'
import { CellFont } from '../../format/cell-font'
import { TextRun } from './cell-access'
import { SharedStrings } from './shared-strings'

test('equal texts share one id, and texts of a file keep their positions as ids', () => {
  const strings = new SharedStrings()
  for (const text of ['a', 'b', 'a']) strings.append(text)
  expect([1, 2, 3].map(id => strings.get(id))).toEqual(['a', 'b', 'a'])
  // Interning "a" returns 1 and not 3, because the first id of a text is kept. "constructor" must
  // count as new, although plain objects inherit a property of that name.
  expect(['a', 'b', 'constructor', 'constructor'].map(text => strings.intern(text))).toEqual([1, 2, 4, 4])
  expect(strings.get(0)).toBeUndefined()
})

test('runs are equal if their texts and fonts are equal', () => {
  const strings = new SharedStrings()
  const bold = (text: string) => new TextRun(text, new CellFont({ bold: true }))
  const differing: TextRun[][] = [
    [bold('ab')],
    [bold('a'), new TextRun('b')],
    [bold('a'), bold('b')],
    [new TextRun('a'), bold('b')],
    [new TextRun('ab')],
    [new TextRun('1:a|')],
  ]
  expect(differing.map(runs => strings.intern(runs))).toEqual([1, 2, 3, 4, 5, 6])
  expect(strings.intern([bold('a'), new TextRun('b')])).toBe(2)
  // Plain texts and runs are looked up separately but numbered together, so "ab" doesn't match the
  // single run with id 5.
  expect(strings.intern('ab')).toBe(7)
})
