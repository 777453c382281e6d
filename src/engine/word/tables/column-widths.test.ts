/*
 * Checks how the widths of table columns follow from text, stated widths, spans and the available
 * room. Tables are built from short strings, changed through the field setters or by typing, and
 * laid out again through their container, so the tests see the computed grid rather than the
 * stored one. Fixed cases expect exact widths. The later tests look for stale results by laying
 * out the same table several times, and seeded random tables are held to general limits instead of
 * exact numbers.
 */
import { beforeAll, describe, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { Random } from '../../../../test/random'
import { addElements } from '../blocks/container-content'
import { recalculateContainer } from '../blocks/container-layout'
import { typeTextIn } from '../blocks/container-typing'
import { removeSelected } from '../blocks/enter-and-delete'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { CTableMeasure, MeasureType, millimetres } from '../text/props/shading-border-measure'
import { TableLayout } from '../text/props/table-props'
import { getMinMaxWidth } from './cell-widths'
import { getMinColumnWidths } from './column-widths'
import { cellFields, rowFields } from './row-cell-changes'
import type { Table } from './table'
import { tableFields } from './table-changes'
import { ownCells } from './table-structure'
import { textTable } from './table.test-model'

beforeAll(() => installTestFonts('gg'))

/**
 * Lays out the whole container of the table and returns the computed grid. Resetting
 * `isRecalculated` asks for a new layout even when the same table was laid out before with the
 * same width.
 */
function layOut(table: Table, width = 150): readonly number[] {
  const container = containerOf(table.parent)!
  container.xLimit = width
  container.isRecalculated = false
  recalculateContainer(container)
  return table.layout.grid
}

/**
 * Proportional shares leave small floating-point remainders, so widths are compared to a hundredth
 * of a millimetre.
 */
function rounded(widths: readonly number[]): readonly number[] {
  return widths.map(width => Math.round(width * 100) / 100)
}

/**
 * One word without a break, whose narrowest width exceeds the 50 mm stated for its column.
 */
const long = 'w'.repeat(28)

describe('column widths', () => {
  test('stated widths shrink before words break, and words break only in fixed tables', () => {
    const table = textTable([`a;${long};a`], { widths: [50, 50, 50] })
    const [left, middle, right] = layOut(table)
    const { minimumContent } = getMinMaxWidth(table.rows[0]!.cells[1]!)
    expect(minimumContent).toBeGreaterThan(60)
    // The three columns would need more than 150 mm with their stated widths. The middle one can't
    // go below its word, so the outer two, which have equal content, share what is left.
    expect([left, middle, right]).toEqual(
      [(150 - minimumContent) / 2, minimumContent, (150 - minimumContent) / 2].map(width => expect.closeTo(width)),
    )
    tableFields.TableLayout.set(table, TableLayout.Fixed)
    expect(rounded(layOut(table))).toEqual([50, 50, 50])
    // Both layouts leave the stored grid alone, although the first one computed other widths.
    expect(table.grid).toEqual([50, 50, 50])
  })

  test.each<[string, (table: Table) => void, readonly number[]]>([
    ['stated widths that agree with the grid stay', () => {}, [30, 40, 20]],
    [
      'columns widen in proportion if a cell that spans them is wider',
      table => cellFields.TableCellW.set(table.rows[1]!.cells[0]!, millimetres(84)),
      [36, 48, 20],
    ],
    [
      'columns without a width take what the others leave of the table width',
      table => {
        // The last cell of the third row covers the first two columns, but the first row still
        // states 30 and 40 for them. Only the third column is free to grow: 120 - 30 - 40 = 50.
        for (const row of table.rows) cellFields.TableCellW.set(row.cells.at(-1)!, undefined)
        tableFields.TableW.set(table, millimetres(120))
      },
      [30, 40, 50],
    ],
    [
      'a table width in per cent refers to the available width',
      table => tableFields.TableW.set(table, new CTableMeasure({ Type: MeasureType.Pct, W: 60 })),
      [30, 40, 20],
    ],
    [
      'empty space in front of a row counts as a cell',
      table => {
        // The gap claims 45 mm for the first column, which beats the 30 mm of the cell above it.
        rowFields.GridBefore.set(table.rows[2]!, 1)
        rowFields.WBefore.set(table.rows[2]!, millimetres(45))
      },
      [45, 40, 20],
    ],
  ])('%s', (_, change, widths) => {
    const table = textTable(['a;b;c', 'd>2;e', 'f>2'], { widths: [30, 40, 20] })
    table.rows[2]!.cells[0]!.setGridSpan(2)
    change(table)
    expect(rounded(layOut(table))).toEqual(widths)
  })

  test('fixed columns are as wide as their cells state, and push the columns after them', () => {
    const table = textTable(['a;b;c', 'd>2;e'], { grid: [30, 30, 30] })
    tableFields.TableLayout.set(table, TableLayout.Fixed)
    expect(rounded(layOut(table))).toEqual([30, 30, 30])
    // The edges 0, 30, 60, 90 become 0, 50, 80, 110, because edges without a place of their own
    // move along.
    cellFields.TableCellW.set(table.rows[0]!.cells[0]!, millimetres(50))
    expect(rounded(layOut(table))).toEqual([50, 30, 30])
    // The first edge is already placed at 50, so the spanning cell moves only the second one, to
    // 100, and the third follows to 130.
    cellFields.TableCellW.set(table.rows[1]!.cells[0]!, millimetres(100))
    expect(rounded(layOut(table))).toEqual([50, 50, 30])
    // The columns add up to 130 mm, twice the table width, so each is halved.
    tableFields.TableW.set(table, millimetres(65))
    expect(rounded(layOut(table))).toEqual([25, 25, 15])
  })
})

/** Returns a table, and another one in its first cell. */
function tableInTable(widths: readonly number[]): { readonly outer: Table; readonly inner: Table } {
  const outer = textTable(['a;b'], { widths })
  const inner = textTable(['c;d'])
  // Takes the inner table out of the container it was built in before a cell receives it.
  containerOf(inner.parent)!.takeOut(0, 1)
  addElements(outer.rows[0]!.cells[0]!.content, 0, [inner])
  return { outer, inner }
}

test('columns of a nested table grow with their words, even if the available width is the same', () => {
  const { outer, inner } = tableInTable([75, 75])
  layOut(outer)
  const before = inner.layout.grid[0]!
  typeTextIn(inner.rows[0]!.cells[0]!.content, 'w'.repeat(10))
  layOut(outer)
  expect(inner.layout.grid[0]).toBeGreaterThan(before + 15)
})

test.each<[string, readonly number[], readonly string[]]>([
  ['without widths', [], [' a', ' bc', ' def']],
  ['with one narrow column', [20], [' a', 'w'.repeat(12)]],
])('a table %s is always as wide as the text that is typed into it', (_, widths, typed) => {
  // After each addition the table is compared with a new one holding the same text, which has no
  // column bounds left from earlier layouts.
  const table = textTable(['one;two words'], { widths })
  layOut(table)
  let text = 'one'
  for (const added of typed) {
    text += added
    typeTextIn(table.rows[0]!.cells[0]!.content, added)
    expect(rounded(layOut(table))).toEqual(rounded(layOut(textTable([`${text};two words`], { widths }))))
  }
})

test('cell widths in per cent do not keep a nested table wide after its text is removed', () => {
  const { outer, inner } = tableInTable([])
  // The outer columns follow the inner table. If the percentages referred to a width that the
  // inner table had itself caused, the last grid would stay wider than the first.
  for (const cell of ownCells(inner))
    cellFields.TableCellW.set(cell, new CTableMeasure({ Type: MeasureType.Pct, W: 50 }))
  const { content } = inner.rows[0]!.cells[0]!
  // An empty entry deletes all text of the cell, so the first and last grids are measured in the
  // same state.
  const grids = ['', 'w'.repeat(10), ''].map(typed => {
    if (typed) typeTextIn(content, typed)
    else while (content.content[0]!.isEmpty() === false) removeSelected(content, 'backwards')
    return rounded(layOut(outer))
  })
  expect(grids[1]![0]).toBeGreaterThan(grids[0]![0]! + 15)
  expect(grids[2]).toEqual(grids[0])
})

test.each(Array.from({ length: 12 }, (_, seed) => seed))(
  'seed %i: words break only if there is no room, and columns grow with the available width',
  seed => {
    const random = new Random(seed)
    const word = (): string => 'w'.repeat(1 + random.below(12))
    const rows = Array.from({ length: 5 }, () => {
      const cells: string[] = []
      for (let column = 0; column < 5;) {
        // The span is cut off at the fifth column, so the cells of each row cover exactly five.
        const span = Math.min(1 + random.below(random.pick(1, 3)), 5 - column)
        cells.push(`${Array.from({ length: random.below(6) }, word).join(' ')}${span > 1 ? `>${span}` : ''}`)
        column += span
      }
      return cells.join(';')
    })
    const table = textTable(rows)
    if (random.below(2) === 0) tableFields.TableCellSpacing.set(table, 1)
    for (const row of table.rows) if (random.below(4) === 0) rowFields.GridBefore.set(row, 1 + random.below(2))
    for (const cell of ownCells(table)) {
      const width = random.pick(
        undefined,
        undefined,
        millimetres(5 + random.below(60)),
        new CTableMeasure({ Type: MeasureType.Pct, W: 30 }),
      )
      cellFields.TableCellW.set(cell, width)
    }
    let before: readonly number[] = []
    // The rooms must ascend, since each grid is compared with the one before.
    for (const room of [40, 90, 150, 260, 600]) {
      const grid = layOut(table, room)
      // A table narrower than its room isn't squeezed, so no word may break. Otherwise only
      // margins and borders limit how narrow a column gets.
      const hasRoom = grid.reduce((sum, width) => sum + width, 0) < room - 0.01
      const least = getMinColumnWidths(table)
      grid.forEach((width, i) => expect(width).toBeGreaterThan(least[i]! - 0.01))
      for (const cell of ownCells(table)) {
        const { edges } = table.layout
        const width = edges[cell.column + cell.span]! - edges[cell.column]!
        if (hasRoom) expect(width).toBeGreaterThan(getMinMaxWidth(cell).minimumContent - 0.01)
      }
      // Widths in per cent grow with the room, which can make other columns narrower.
      if (!ownCells(table).some(cell => cell.getWidth()?.Type === MeasureType.Pct)) {
        grid.forEach((width, i) => expect(width).toBeGreaterThan((before[i] ?? 0) - 0.01))
      }
      before = grid
    }
  },
)
