/*
 * Checks `CellRectangle` and its helpers in two ways. Tables of A1 texts fix single results for
 * parsing, writing, moving, growing and shifting, and go through `at` and `toA1`, so most of them
 * also rely on the parser and the writer. The set operations and the shifting of rows are instead
 * compared with a plain model: `rectangles` lists each rectangle of a small corner, and `cellsOf`
 * or an array of row numbers gives the expected result.
 */
import { describe, expect, test } from 'vitest'
import { c_oZylSelectionType } from '../../common/base/constants/selection-type'
import { CellRectangle, columnIndex, columnName, compareCells } from './cell-rectangle'

/**
 * The `!` has no effect at run time, so text that isn't a reference gives undefined here and fails
 * where the result is used.
 */
const at = (text: string) => CellRectangle.fromA1(text)!

/** Returns all rectangles in a corner of the sheet that is `size` cells wide and high. */
function rectangles(size: number): CellRectangle[] {
  // Pairs of first and last index. Size 3 gives 6 spans, [0,0] to [2,2], and so 6 × 6 = 36
  // rectangles.
  const spans = Array.from({ length: size }, (_, first) =>
    Array.from({ length: size - first }, (_, more) => [first, first + more] as const),
  ).flat()
  return spans.flatMap(([c1, c2]) => spans.map(([r1, r2]) => new CellRectangle(c1, r1, c2, r2)))
}

function cellsOf(rectangle: CellRectangle): string[] {
  const cells: string[] = []
  for (let row = rectangle.r1; row <= rectangle.r2; row++) {
    // Cells are listed row by row, with the column first in the text. Tests that compare lists
    // without sorting rely on this order.
    for (let column = rectangle.c1; column <= rectangle.c2; column++) cells.push(`${column},${row}`)
  }
  return cells
}

describe('references as text', () => {
  test.each([
    ['A1', [0, 0, 0, 0]],
    ['$B2:XFD$1048576', [1, 1, 16383, 1048575]],
    ['$B:C', [1, 0, 2, 1048575]],
    ['2:$9', [0, 1, 16383, 8]],
    ['$A1:A1', [0, 0, 0, 0]],
  ])('%s is read and written', (text, [c1, r1, c2, r2]) => {
    expect(at(text)).toMatchObject({ c1, r1, c2, r2 })
    // "$A1:A1" keeps both halves because its corners differ in "$", although it is one cell.
    expect(at(text).toA1()).toBe(text)
  })

  // In "C$1:$A3" the columns swap and the "$" goes with A. "A:XFD" covers the whole sheet, which
  // is written as rows.
  test.each([
    ['b2', 'B2'],
    ['A1:A1', 'A1'],
    ['C$1:$A3', '$A$1:C3'],
    ['A:XFD', '1:1048576'],
  ])('%s is written as %s', (text, written) => expect(at(text).toA1()).toBe(written))

  // "XFE1" and "A1048577" have the form of a reference but lie just outside the sheet. The others
  // already fail the patterns.
  test.each(['', 'A', '1', 'A0', 'XFE1', 'A1048577', 'A1:B', 'A1:2', 'A:2', 'A1:B2:C3', 'A1 ', 'A$', '$$A1', 'Ä1'])(
    '%j is not a reference',
    text => expect(CellRectangle.fromA1(text)).toBeUndefined(),
  )

  test('column names continue with AA after Z', () => {
    const indexes = [0, 25, 26, 51, 52, 701, 702, 16383]
    expect(indexes.map(columnName)).toEqual(['A', 'Z', 'AA', 'AZ', 'BA', 'ZZ', 'AAA', 'XFD'])
    expect(indexes.map(columnName).map(columnIndex)).toEqual(indexes)
  })
})

test('contains, intersection, union and difference agree with the sets of cells', () => {
  const all = rectangles(3)
  for (const a of all) {
    // `containsCell` takes the row first, while the texts start with the column.
    const cellsInside = [0, 1, 2].flatMap(row =>
      [0, 1, 2].flatMap(column => (a.containsCell(row, column) ? [`${column},${row}`] : [])),
    )
    expect(cellsInside).toEqual(cellsOf(a))
    for (const b of all) {
      const cells = cellsOf(a)
      const common = cells.filter(cell => cellsOf(b).includes(cell))
      const intersection = a.intersection(b)
      expect(intersection ? cellsOf(intersection) : []).toEqual(common)
      expect(a.contains(b)).toBe(common.length === cellsOf(b).length)
      // The pieces come in the order above, left, right, below, so both sides are sorted.
      // Overlapping pieces would give a cell twice and fail.
      expect(a.difference(b).flatMap(cellsOf).toSorted()).toEqual(
        cells.filter(cell => !common.includes(cell)).toSorted(),
      )
      // A union larger than necessary fails, because the smallest rectangle around both is itself
      // in `all`.
      expect(all.filter(c => c.contains(a) && c.contains(b)).every(c => c.contains(a.union(b)))).toBe(true)
    }
  }
})

describe('moving', () => {
  test.each([
    ['B2:C3', 1, 2, 'D3:E4'],
    ['$B2:C$3', 1, 2, '$B3:E$3'],
    ['B2', -2, 0, undefined],
    ['XFD1', 0, 1, undefined],
    ['B:C', 5, 1, 'C:D'],
    ['2:3', 5, 1, '7:8'],
  ])('%s by %i rows and %i columns results in %s', (text, rows, columns, moved) => {
    expect(at(text).move({ rows, columns })?.toA1()).toBe(moved)
  })

  // B is absolute and stays at index 1, while C moves from 2 to 0. The swap takes the "$" along to
  // the last edge.
  test('normalising swaps a relative edge that has moved past an absolute one', () => {
    expect(at('$B1:C1').move({ rows: 0, columns: -2 })?.normalise().toA1()).toBe('A1:$B1')
  })

  // Row 2 moved up by 5 would get index -4 and stops at 0.
  test('growing moves the relative edges of one side and stops at the borders of the sheet', () => {
    expect(at('B2:C$3').grow('last', { rows: 2, columns: 1 }).toA1()).toBe('B2:D$3')
    expect(at('B2:C3').grow('first', { rows: -5, columns: -1 }).toA1()).toBe('A1:C3')
  })
})

describe('insertions and deletions', () => {
  test('after rows are inserted or deleted, a rectangle still surrounds the same cells', () => {
    const size = 6
    for (const rectangle of rectangles(3)) {
      for (const [first, count] of [0, 1, 2, 3].flatMap(row => [1, 2].map(height => [row, height] as const))) {
        // The block must span the columns of every tested rectangle, here 0 to 2, or `shift` would
        // leave the rectangle as it is.
        const block = new CellRectangle(0, first, 9, first + count - 1)
        const rows = Array.from({ length: size }, (_, row) => row)
        // Inserted rows are marked -1, which lies in no rectangle. Inserting one row at 2 turns
        // rows 1 to 2 into 1 to 3.
        const inserted = rows.toSpliced(first, 0, ...Array.from({ length: count }, () => -1))
        for (const [after, offset] of [
          [inserted, count],
          [rows.toSpliced(first, count), -count],
        ] as const) {
          const shifted = rectangle.shift(block, { rows: offset, columns: 0 })
          const rowIndexes = after.flatMap((row, index) => (rectangle.r1 <= row && row <= rectangle.r2 ? [index] : []))
          // If all rows are deleted, `rowIndexes` is empty and both sides are undefined.
          expect([shifted?.r1, shifted?.r2]).toEqual([rowIndexes[0], rowIndexes.at(-1)])
        }
      }
    }
  })

  test.each([
    ['inserted columns move a rectangle to the right', 'B2:C3', 'B1:B9', 0, 1, 'C2:D3'],
    ['deleted columns make a rectangle smaller', 'B2:D3', 'A1:C9', 0, -3, 'A2:A3'],
    ["cells inserted above only a part of a rectangle don't move it", 'B2:C3', 'B1:B2', 1, 0, 'B2:C3'],
    ['whole columns stay whole columns', 'B:C', '1:2', 2, 0, 'B:C'],
    ['a cell that is moved beyond the last row is removed', 'A1048576', '1:1', 1, 0, undefined],
    ['a rectangle is cut off at the last row', 'A5:A1048576', '1:2', 2, 0, 'A7:A1048576'],
    ['absolute references stay absolute', '$B$2', '1:1', 1, 0, '$B$3'],
  ])('%s', (_name, text, block, rows, columns, shifted) => {
    expect(at(text).shift(at(block), { rows, columns })?.toA1()).toBe(shifted)
  })
})

test('the type of a rectangle distinguishes cells, whole rows, whole columns and the whole sheet', () => {
  const { RangeCells, RangeCol, RangeRow, RangeMax } = c_oZylSelectionType
  const types = ['A1:B2', 'A:B', '1:2', '1:1048576'].map(text => at(text).getType())
  // "1:1048576" has whole rows and whole columns, hence `RangeMax`.
  expect(types).toEqual([RangeCells, RangeCol, RangeRow, RangeMax])
})

test('cells are ordered row by row', () => {
  const sorted = ['B2', 'A3', 'C1', 'A2'].map(at).toSorted(compareCells)
  expect(sorted.map(cell => cell.toA1())).toEqual(['C1', 'A2', 'B2', 'A3'])
})
