/*
 * Checks reading and writing of cell references in both styles, then sheet prefixes, defined names
 * and the splitting of lists. The style is state shared between calls, so the R1C1 cases run
 * inside runWithStyle(), which puts the former style back. The sheet prefix tests run outside it
 * and rely on A1 style being in force.
 */
import { expect, test } from 'vitest'
import { AbsoluteEdge, CellRectangle } from '../../model/cell-rectangle'
import { ReferenceParser, splitReferences } from './reference-parser'

const { C1, R1, C2, R2 } = AbsoluteEdge
const all = C1 | R1 | C2 | R2
/** The cell D11. */
const base = new CellRectangle(3, 10)

test.each([
  ['R1C1', new CellRectangle(0, 0, 0, 0, all)],
  ['RC', new CellRectangle(3, 10)],
  ['R[-1]C[2]', new CellRectangle(5, 9)],
  ['R[-1]C:R[1]C4', new CellRectangle(3, 9, 3, 11, C2)],
  ['R', new CellRectangle(0, 10, 16383, 10)],
  ['R1:R3', new CellRectangle(0, 0, 16383, 2, R1 | R2)],
  ['C[1]:C5', new CellRectangle(4, 0, 4, 1048575, C2)],
  // A reference past the edge of the sheet continues at the opposite edge.
  ['R[-11]C', new CellRectangle(3, 1048575)],
])('%s is read and written in R1C1 style', (text, range) => {
  ReferenceParser.runWithStyle('R1C1', () => {
    expect(ReferenceParser.parseRange(text, base)).toEqual(range)
    // The wrapped row is the one text that doesn't come back as typed: row index 1048575 minus the
    // base row 10 is written as R[1048565].
    expect(ReferenceParser.rangeText(range, base)).toBe(text === 'R[-11]C' ? 'R[1048565]C' : text)
  })
})

// An A1 reading wins only if it is longer. "C2:D2" beats the column "C2", but "C2:C3" is equally
// long in both styles and stays two columns.
test.each([
  ['A2', 'A2'],
  ['A2:B2', 'A2:B2'],
  ['C2:D2', 'C2:D2'],
  ['C2:C3', '$B:$C'],
  ['RC1', '$A1'],
])('With R1C1 references on, %s means %s', (text, range) => {
  expect(ReferenceParser.runWithStyle('R1C1', () => ReferenceParser.parseRange(text))?.toA1()).toBe(range)
})

test('The previous style is restored after an exception', () => {
  const fail = () => {
    throw new Error('stop')
  }
  expect(() => ReferenceParser.runWithStyle('R1C1', fail)).toThrow('stop')
  // This line proves the restored style, because "B2" is read as a cell in both styles.
  expect(ReferenceParser.parseRange('R1C1')).toBeUndefined()
  expect(ReferenceParser.parseRange('B2')).toEqual(new CellRectangle(1, 1))
})

test.each([
  ['Sheet1', 'Sheet1!B2'],
  ['Année_2020.x', 'Année_2020.x!B2'],
  ["It's", "'It''s'!B2"],
  ['My sheet', "'My sheet'!B2"],
  ['2020', "'2020'!B2"],
  ['A1', "'A1'!B2"],
  ['RC', "'RC'!B2"],
  ['a-b', "'a-b'!B2"],
  ['.x', "'.x'!B2"],
])('A reference to the sheet %s is written %s', (first, text) => {
  const range = new CellRectangle(1, 1)
  expect(ReferenceParser.sheetRangeText(first, range)).toBe(text)
  expect(ReferenceParser.parseSheetRange(text)).toEqual({ book: undefined, first, last: first, range })
})

test('References can name other workbooks and several sheets', () => {
  const range = new CellRectangle(0, 0)
  // The brackets stay in the book name because a path precedes them.
  expect(ReferenceParser.parseSheetRange("'C:\\dir\\[Book 1.xlsx]My sheet'!A1")).toEqual({
    book: 'C:\\dir\\[Book 1.xlsx]',
    first: 'My sheet',
    last: 'My sheet',
    range,
  })
  expect(ReferenceParser.parseSheetRange('Sheet1:Sheet3!A1')).toMatchObject({ first: 'Sheet1', last: 'Sheet3' })
})

test('isNameText() accepts only valid defined names', () => {
  const allowed = ['total', '_x', '\\a', 'Größe.2', 'a?', 'ABCD1', 'R1X', 'कुल']
  const refused = ['', 'A1', 'XFD1', 'R', 'c', 'R1C1', 'rc', 'TRUE', '1a', 'a b', 'a-b', '.a']
  // The filter keeps the order, so one comparison covers both lists. "ABCD1" passes because a
  // column has at most three letters.
  expect([...allowed, ...refused].filter(text => ReferenceParser.isNameText(text))).toEqual(allowed)
})

test('splitReferences() cuts a list only between references', () => {
  // The apostrophe in "[b']" escapes the bracket after it. Otherwise the depth would fall to -1
  // and the comma after the table would not split.
  expect(splitReferences("'A,B'!A1,SUM(1,2),T[[a],[b'],c]],{1,2},B2")).toEqual([
    "'A,B'!A1",
    'SUM(1,2)',
    "T[[a],[b'],c]]",
    '{1,2}',
    'B2',
  ])
})
