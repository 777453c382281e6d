/*
 * Compares the arithmetic for shared formulas with a slow model that looks at every cell. Random
 * groups, references and movements go both through the functions under test and through plain
 * per-cell steps, and the results must agree. Two further tests use fixed cases whose ranges can
 * be checked by hand. The random tests draw from one generator, so their cases depend on the order
 * of all draws before them.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { CellRectangle } from '../../model/cell-rectangle'
import { followGroup, groupCellsReading, referenceFrom, spreadReference } from './group-references'
import { joinedDeletion } from './joined-deletion'
import { blockMovement, shiftMovement, type Movement } from './reference-shift'

const random = new Random(5)

/**
 * Each side is 1 to `size` cells long, and the last argument draws any combination of fixed edges.
 */
function randomRange(size: number): CellRectangle {
  const c1 = random.below(8)
  const r1 = random.below(12)
  return new CellRectangle(c1, r1, c1 + random.below(size), r1 + random.below(size), random.below(16))
}

function randomMovement(): Movement {
  const { c1, r1, c2, r2 } = randomRange(4)
  // Rebuilt without the random flags for fixed edges, which `randomRange` also draws.
  const block = new CellRectangle(c1, r1, c2, r2)
  const sign = random.pick(1, -1)
  // The choices are functions, so only the chosen movement is built and makes further draws. The
  // second block of the joined deletion starts five rows below the first, which has at most four
  // rows, so they can't overlap. A moved block goes left by at most `c1` columns and thus stays on
  // the sheet.
  return random.pick(
    () => shiftMovement('here', block, { rows: sign * block.height, columns: 0 }),
    () => shiftMovement('here', block, { rows: 0, columns: sign * block.width }),
    () => shiftMovement('here', new CellRectangle(0, r1, 16_383, r2), { rows: sign * block.height, columns: 0 }),
    () => joinedDeletion('here', [block, block.move({ rows: 5, columns: 0 })!], { isReversed: sign > 0 }),
    () =>
      blockMovement(
        { sheetId: 'here', range: block },
        { rows: random.below(5), columns: random.below(5) - Math.min(c1, 2) },
        random.pick('here', 'there'),
      ),
  )()
}

function cellsOf(range: CellRectangle): CellRectangle[] {
  const cells: CellRectangle[] = []
  for (let row = range.r1; row <= range.r2; row++) {
    for (let column = range.c1; column <= range.c2; column++) cells.push(new CellRectangle(column, row))
  }
  return cells
}

test('several blocks that are deleted at once move cells as if they were deleted one by one', () => {
  for (let round = 0; round < 2000; round++) {
    const [c1, c2] = random.pick([0, 16_383], [2, 6])
    // Block i lies within rows i * 5 to i * 5 + 4, so the blocks are in ascending order and can
    // touch but never overlap.
    const blocks = Array.from({ length: 4 }, (_, i) => {
      const row = i * 5 + random.below(3)
      return new CellRectangle(c1, row, c2, row + random.below(3))
    })
    const isReversed = random.pick(true, false)
    const bounds = randomRange(20)
    const { absolute } = bounds
    const range = random.pick(bounds, new CellRectangle(3, bounds.r1, 3, random.pick(1_048_575, 1_048_571), absolute))
    const sign = isReversed ? 1 : -1
    let expected: CellRectangle | undefined = range
    // Deleting from the bottom up keeps the row numbers of the remaining blocks valid. Insertion
    // runs from the top down, so that each block opens at its final place.
    for (const block of isReversed ? blocks : blocks.toReversed()) {
      expected = expected?.shift(block, { rows: sign * block.height, columns: 0 })
    }
    const cells = { sheetId: 'here', range }
    const followed = joinedDeletion('here', blocks, { isReversed }).follow(cells)
    expect(followed?.range).toEqual(expected)
    // A range that no step changed must come back as the very same object, not as an equal copy.
    if (expected === range) expect(followed).toBe(cells)
  }
})

const union = (ranges: readonly CellRectangle[]) =>
  ranges.length === 0 ? undefined : ranges.reduce((all, next) => all.union(next))
/**
 * Compares only the edges. Flags for fixed edges are ignored, and a lost range stays undefined.
 */
const text = (range: CellRectangle | undefined) => range && [range.c1, range.r1, range.c2, range.r2].join()

test('spreadReference() and groupCellsReading() agree with a check of every single cell', () => {
  for (let round = 0; round < 1000; round++) {
    const range = randomRange(6)
    // The base can be any cell of the group, so cells above and to the left of it read with
    // negative offsets.
    const base = random.pick(...cellsOf(range))
    const reference = randomRange(4)
    const changed = randomRange(3)
    const readers = cellsOf(range).map(cell => ({ cell, read: referenceFrom(reference, base, cell.r1, cell.c1) }))
    // Cells whose reference leaves the sheet contribute nothing.
    const read = readers.flatMap(reader => reader.read ?? [])
    expect(text(spreadReference(reference, { range, base }))).toBe(text(union(read)))
    const touched = readers.filter(reader => reader.read?.intersects(changed)).map(reader => reader.cell)
    expect(text(groupCellsReading(reference, { range, base }, changed))).toBe(text(union(touched)))
  }
})

test('after any movement, each cell of a group reads the cells that its own reference followed', () => {
  for (let round = 0; round < 800; round++) {
    const range = randomRange(6)
    const base = random.pick(...cellsOf(range))
    const reference = { sheetId: random.pick('here', 'here', 'there'), range: randomRange(4) }
    const movement = randomMovement()
    const parts = followGroup('here', { range, base }, [reference], movement)
    for (const cell of cellsOf(range)) {
      const movedCell = movement.follow({ sheetId: 'here', range: cell })
      // Pieces don't overlap, so a surviving cell has exactly one owner and a deleted cell has
      // none.
      const owners = parts.filter(part => part.cells.some(piece => piece.contains(cell)))
      expect(owners).toHaveLength(movedCell ? 1 : 0)
      if (!movedCell) continue
      const [part] = owners
      const seen = referenceFrom(reference.range, base, cell.r1, cell.c1)
      const followed = seen && movement.follow({ sheetId: reference.sheetId, range: seen })
      const read = part!.references[0]
      const { r1, c1 } = movedCell.range
      expect(part!.range.contains(movedCell.range)).toBe(true)
      // Reading the part's reference from the cell's new place must give what the cell's own
      // reference became, or undefined on both sides if it was lost.
      expect(text(read && referenceFrom(read.range, part!.base, r1, c1))).toBe(text(followed?.range))
      expect([part!.sheetId, read?.sheetId]).toEqual([movedCell.sheetId, followed?.sheetId])
    }
  }
})

// In the second case a row is inserted at 50. B50 moves to B51, but the cell B49 that it reads
// stays, so its distance grows from one row to two and it needs its own part. The larger part
// comes first, and its range still spans B51.
test.each([
  // group      reference  block        rows  parts
  ['B1:B100', 'A1', '50:50', 1, ['B1:B101 A1']],
  ['B2:B100', 'B1', '50:50', 1, ['B2:B101 B1', 'B51 B49']],
  ['B1:B100', '$A$80', '50:50', 1, ['B1:B101 $A$81']],
  ['B1:B9', 'A1', '4:5', -2, ['B1:B7 A1']],
  ['B1:B9', 'A1', 'A4:A5', 2, ['B4:B9 A6', 'B1:B3 A1']],
])('group %s with reference %s adapts when %s is shifted by %i rows', (range, reference, block, rows, expected) => {
  const group = { range: CellRectangle.fromA1(range)!, base: CellRectangle.fromA1(range.split(':')[0]!)! }
  const movement = shiftMovement('here', CellRectangle.fromA1(block)!, { rows, columns: 0 })
  const parts = followGroup('here', group, [{ sheetId: 'here', range: CellRectangle.fromA1(reference)! }], movement)
  expect(parts.map(part => `${part.range.toA1()} ${part.references[0]?.range.toA1()}`)).toEqual(expected)
})

test('a group that covers a whole column is divided into a few pieces, even if only its last cell differs', () => {
  const group = { range: CellRectangle.fromA1('C:C')!, base: CellRectangle.fromA1('C1')! }
  const reference = { sheetId: 'here', range: CellRectangle.fromA1('B$1:B1')! }
  const movement = shiftMovement('here', CellRectangle.fromA1('5:5')!, { rows: 1, columns: 0 })
  const pieces = followGroup('here', group, [reference], movement).flatMap(({ cells }) => cells)
  // A column has 2^20 rows, so isolating the last one takes about 20 halvings, each of which
  // leaves one uniform piece. Going row by row would give far more.
  expect(pieces.length).toBeLessThan(50)
})
