/*
 * Checks table editing, layout, selection and tracked changes on small tables that `textTable`
 * builds from strings like `a;b>2`. Most tests run a command and compare the rows that
 * `describeTable` reads back, where `^` continues the cell above and `¶` separates paragraphs.
 * Tests that depend on positions, heights or cursor movement between lines call `layOut` first,
 * and again after a change. `trackChanges` is state shared by the whole module, so the tests that
 * turn it on turn it off before they accept or reject changes.
 */
import { beforeAll, describe, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { Random } from '../../../../test/random'
import { millimetresPerPoint } from '../../common/base/constants/units'
import { paragraphsOf, selectAll } from '../blocks/container-selection'
import { paragraphFields } from '../text/paragraph/paragraph-changes'
import { CParagraphSpacing } from '../text/props/indent-spacing'
import { moveCursorDown, moveCursorUp } from '../blocks/line-cursor'
import { moveCursorLeft, moveCursorRight, moveCursorToEnd } from '../blocks/container-cursor'
import { recalculateContainer } from '../blocks/container-layout'
import { c_oZylTableSelectionType } from '../blocks/container-table-commands'
import { typeTextIn } from '../blocks/container-typing'
import { describe as describeText } from '../blocks/container.test-model'
import { removeSelected } from '../blocks/enter-and-delete'
import { PointerSelection } from '../blocks/pointer-selection'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { CCellBorders, CellMerge } from '../text/props/cell-props'
import { CDocColor } from '../text/props/doc-color'
import { ReviewType } from '../text/props/review-info'
import {
  BorderValue,
  CBorder,
  HRule,
  MeasureType,
  millimetres,
  noBorder,
  CTableRowHeight,
} from '../text/props/shading-border-measure'
import { CCellMargins, CTableBorders } from '../text/props/table-props'
import { trackChanges } from '../text/props/track-changes-state'
import { chooseWinningBorder, meetingBorder } from './shared-edges'
import { getBorder, getMargins, Side } from './cell-edges'
import { mergeSelectedCells, splitSelectedCells } from './merge-and-split'
import { replaceCells } from './replace-cells'
import { cellFields, rowFields } from './row-cell-changes'
import { addColumns, addRows, removeColumns, removeRows, splitTable } from './rows-and-columns'
import { cellAt, enterCell, getSelectedCells, selectCellRange, selectRows } from './selected-cells'
import type { Table } from './table'
import { storedGrid, tableFields } from './table-changes'
import { copyTable } from './table-content'
import { getBorderAtPoint, getCellAtPoint } from './table-hit-tests'
import { getTableMarkup } from './table-markup'
import { findBorderlessEdgeCells, repairGrid, repairVMerge, trimEdgeCells } from './table-repair'
import { clearTableFormatting, setTableWidth } from './table-setters'
import { applyMarkup, distributeRows } from './table-sizes'
import { updateStructure } from './table-structure'
import { describeTable, textTable } from './table.test-model'
import { countVMergedRows, getVMergeGroup } from './vertical-merges'

// Heights of text depend on the fonts, and some tests rely on them, such as the one where two rows
// fit on a page of 9 mm. So the fonts are installed before the first layout.
beforeAll(() => installTestFonts('gg'))

/**
 * Lays out the container around the table, not the table alone. The table must therefore have a
 * container as its parent, as those from `textTable` do.
 */
function layOut(table: Table): void {
  recalculateContainer(containerOf(table.parent)!)
}

function line(Size: number, [r, g, b]: readonly [number, number, number] = [0, 0, 0]): CBorder {
  return new CBorder({ Value: BorderValue.Single, Size, Color: new CDocColor({ r, g, b }) })
}

describe('borders', () => {
  // Each case decides on one property while the others are equal or point the other way. In the
  // third, the second colour has more red, but its green and blue add up to 1 against 3. In the
  // last, a border of 0.1 beats one of size 9, because "none" loses whatever its size.
  test.each([
    ['the wider one', line(1), line(2), 'second'],
    ['the darker one', line(1, [255, 0, 0]), line(1), 'second'],
    ['the one with less blue and green', line(1, [1, 0, 3]), line(1, [2, 1, 0]), 'second'],
    ['the first of two equal ones', line(1), line(1), 'first'],
    ['one that is not "none"', new CBorder({ Value: BorderValue.None, Size: 9 }), line(0.1), 'second'],
  ] as const)('of two borders, %s wins', (_, a, b, winner) => {
    // `toBe` compares the objects themselves, which tells the two equal lines apart: the first
    // argument has to be returned.
    expect(chooseWinningBorder({ presentation: false }, a, b)).toBe(winner === 'first' ? a : b)
  })

  test('the same line wins, whichever comes first', () => {
    const random = new Random(1)
    // Small ranges make equal sizes and nearly equal colours frequent, so that the later
    // tie-breaking rules are reached too. The fixed seed repeats the same 300 pairs in each run.
    const color = () => [random.below(3), random.below(3), random.below(3)] as const
    for (let i = 0; i < 300; i++) {
      const [a, b] = [line(random.below(3), color()), line(random.below(3), color())]
      const [from, to] = [
        chooseWinningBorder({ presentation: false }, a, b),
        chooseWinningBorder({ presentation: false }, b, a),
      ]
      // Compared by value, because two equal lines are different objects and the one returned
      // depends on the order of the arguments.
      expect(from!.isEqual(to!)).toBe(true)
    }
  })

  test('a border set on a cell itself, even "none", takes precedence over an inherited one', () => {
    const table = textTable(['a;b', 'c;d'])
    // Three different sizes show which table border a cell inherits: 3 at the top edge of the
    // table, 1 between rows and 2 between columns.
    tableFields.TableBorders.set(table, new CTableBorders({ Top: line(3), InsideH: line(1), InsideV: line(2) }))
    const [a, b] = table.rows[0]!.cells as [never, never]
    expect(getBorder(a, Side.Top).Size).toBe(3)
    expect(getBorder(table.rows[1]!.cells[0]!, Side.Top).Size).toBe(1)
    expect(meetingBorder(table, a, Side.Right, b, Side.Left)?.Size).toBe(2)
    // Cell b still inherits the line of size 2 for the shared edge, but the "none" set on cell a
    // itself wins. The result must not depend on which of the two cells is passed first.
    cellFields.TableCellBorders.set(a, new CCellBorders({ Right: noBorder }))
    expect(meetingBorder(table, a, Side.Right, b, Side.Left)?.hasLine).toBe(false)
    expect(meetingBorder(table, b, Side.Left, a, Side.Right)?.hasLine).toBe(false)
  })

  test('all cells of a row in a text document use its largest top margin', () => {
    const tops = (presentation: boolean) => {
      const table = textTable(['a;b'], { presentation })
      table.rows[0]!.cells.forEach((cell, i) => {
        // The top margins are 1 and 3 mm. In a text document both cells end up with 3, so that
        // their first lines align, while on a slide each keeps its own.
        cellFields.TableCellMar.set(cell, new CCellMargins({ Top: millimetres(1 + 2 * i) }))
      })
      return table.rows[0]!.cells.map(cell => getMargins(cell).top)
    }
    expect([tops(false), tops(true)]).toEqual([
      [3, 3],
      [1, 3],
    ])
  })
})

test('automatic spacing above and below the text of a cell is zero, as in web pages', () => {
  const table = textTable(['a'])
  const { content } = table.rows[0]!.cells[0]!
  // Sets the spacing on each paragraph that the cell has at that moment, so text typed between two
  // calls is included. The layout has to run before the height is read, or the height would belong
  // to the earlier spacing.
  const heightWith = (spacing: CParagraphSpacing) => {
    for (const paragraph of paragraphsOf(content)) paragraphFields.Spacing.set(paragraph, spacing)
    layOut(table)
    return table.rows[0]!.parts[0]!.height
  }
  const none = heightWith(new CParagraphSpacing())
  const automatic = new CParagraphSpacing({ BeforeAutoSpacing: true, AfterAutoSpacing: true })
  expect(heightWith(automatic)).toBeCloseTo(none)
  moveCursorToEnd(content)
  typeTextIn(content, '\nb')
  // With two paragraphs, the automatic spacing appears between them but still not at the edges of
  // the cell. It adds 14 points, about 4.9 mm, to twice the height of one paragraph. Precision 0
  // accepts a difference below 0.5 mm.
  expect(heightWith(automatic)).toBeCloseTo(2 * none + 14 * millimetresPerPoint, 0)
})

describe('merged cells', () => {
  test('rows are counted from the start of a merge', () => {
    const table = textTable(['a;b>2', '^;c;d', '^;e;^', 'f;g;h'])
    // The count runs from the start of the merge down to the given row, so rows 0 to 2 give 1, 2
    // and 3, and row 3 starts again at 1. `getVMergeGroup` looks the other way: from row 1 it
    // returns rows 1 and 2. With a span of 2 no cell matches, and the group is empty.
    expect([0, 1, 2, 3].map(row => countVMergedRows(table, row, 0, 1))).toEqual([1, 2, 3, 1])
    expect(getVMergeGroup(table, 1, 0, 1).map(({ row }) => row?.index)).toEqual([1, 2])
    expect(getVMergeGroup(table, 1, 0, 2)).toEqual([])
  })

  test('errors in merged cells from files are repaired without losing text', () => {
    const table = textTable(['^;a;b;c', 'd>2;e;f', 'g;^;h;i'])
    for (const index of [2, 3]) cellFields.HMerge.set(table.rows[0]!.cells[index]!, CellMerge.Continue)
    repairVMerge(table)
    // The `^` in the first row has nothing above it, and the one in the third row is narrower than
    // the cell `d>2` above, so both become ordinary empty cells. The two cells marked as
    // continuing horizontally join a, which then covers 3 columns and has the text of all three.
    expect(describeTable(table)).toEqual([';a¶b¶c>3', 'd>2;e;f', 'g;;h;i'])
    const rowless = textTable([''])
    // A table without rows gets one row with one empty cell, so that there is a place for the
    // cursor.
    rowless.takeOut(0, 1)
    repairVMerge(rowless)
    expect(describeTable(rowless)).toEqual([''])
  })

  test('repairing the grid gives all rows the same length, and every column a width', () => {
    const table = textTable(['a>3', 'b>5'], { grid: [10, 10, 10, 10] })
    repairGrid(table)
    // The longest row covers 5 columns, so the first one, which covers 3, gets 2 columns of empty
    // space after it. Four stored widths are too few for 5 columns, and all of them are replaced
    // by 20.
    expect([table.rows[0]!.getAfter().count, table.grid]).toEqual([2, [20, 20, 20, 20, 20]])
    // Here there are enough widths, so the usable ones stay. Only the 0 becomes 20, and the sixth
    // width is dropped because no row reaches that column.
    storedGrid.set(table, [10, 0, 12, 13, 14, 15])
    repairGrid(table)
    expect(table.grid).toEqual([10, 20, 12, 13, 14])
  })

  test('cells without borders at the edge of a table can become empty space', () => {
    const table = textTable(['a;b;c', 'd;e;f'], { widths: [20, 30, 40] })
    layOut(table)
    const bare = findBorderlessEdgeCells(table, { row: 0, cell: 0 })
    // Cell b has neighbours on both sides and so isn't at the edge of its row: the search from
    // there finds nothing.
    expect([bare.length, findBorderlessEdgeCells(table, { row: 0, cell: 1 }).length]).toEqual([1, 0])
    trimEdgeCells(table, bare)
    expect(describeTable(table)).toEqual(['b;c', 'd;e;f'])
    // The column of the removed cell becomes empty space before the row, and the grid keeps its
    // three widths. Otherwise b and c would move to the left, out of line with e and f.
    expect([table.rows[0]!.getBefore().count, table.grid.map(Math.round)]).toEqual([1, [20, 30, 40]])
    const single = textTable(['a'])
    // The only cell of a table has to stay, even though it has no borders and is at the edge.
    trimEdgeCells(single, findBorderlessEdgeCells(single, { row: 0, cell: 0 }))
    expect(describeTable(single)).toEqual(['a'])
  })

  test('merging joins the texts in reading order, and splitting leaves them in the first cell', () => {
    const table = textTable(['a;b;c', 'd;;f', 'g;h;i'])
    selectCellRange(table, { row: 0, cell: 0 }, { row: 1, cell: 1 })
    expect(mergeSelectedCells(table)).toBe(true)
    // The empty cell adds no paragraph to the joined text. The merged cell covers two columns and
    // two rows, so the second row keeps a continuing cell with the same span.
    expect(describeTable(table)).toEqual(['a¶b¶d>2;c', '^>2;f', 'g;h;i'])
    selectCellRange(table, { row: 0, cell: 0 }, { row: 2, cell: 0 })
    expect(mergeSelectedCells(table)).toBe(true)
    enterCell(table, table.rows[0]!.cells[1])
    expect(splitSelectedCells(table, 2, 2)).toBe(true)
    // Splitting c adds a row below it. That row starts with the continuation of the merged cell on
    // the left and ends with two empty cells, because the text of c stays in the upper part.
    expect(describeTable(table)).toContainEqual(expect.stringMatching(/^\^.*;;$/))
  })
})

describe('positions on the page', () => {
  test('a merged cell is found through its part on the next page', () => {
    const table = textTable(
      ['a;b', '^;c', '^;d', 'e;f'],
      { widths: [50, 50] },
      { frame: { x: 0, y: 0, xLimit: 100, yLimit: 9 } },
    )
    layOut(table)
    expect(table.layout.parts.map(({ first, last }) => [first, last])).toEqual([
      [0, 1],
      [2, 3],
    ])
    // Row 2 is the first on page 1, and its first cell only continues the merge, so the place
    // returned is that of the cell where the merge starts, in row 0.
    expect(getCellAtPoint(table, 10, 1, 1)).toEqual({ row: 0, cell: 0 })
    expect(getCellAtPoint(table, 60, 1, 1)).toEqual({ row: 2, cell: 1 })
    // Pages outside the table lead to its first or last row, whatever the height of the point:
    // page -1 gives row 0 even at y = 8, and page 7 gives row 3 even at y = 1.
    expect([getCellAtPoint(table, 60, 8, -1), getCellAtPoint(table, 60, 1, 7)]).toEqual([
      { row: 0, cell: 1 },
      { row: 3, cell: 1 },
    ])
    // The merged cell has a separate part on each page, and both begin at the top of the frame.
    const bounds = [0, 1].map(page => table.rows[0]!.cells[0]!.content.getCellBounds(page).map(({ top }) => top))
    expect(bounds).toEqual([[0], [0]])
    const bottom = table.layout.parts[0]!.bottom
    // The merged cell goes on after the page break, and a point on the bottom edge of its first
    // part gives side -1. A point left of the table has side -1 as well, but is reported as in the
    // row zone.
    expect(getBorderAtPoint(table, 20, bottom, 0).side).toBe(-1)
    expect(getBorderAtPoint(table, -3, 6, 0)).toMatchObject({ isRowZone: true, side: -1 })
  })

  test('edges and rows that were dragged get stated widths and heights', () => {
    const table = textTable(['a;b;c', 'd>2;e'], { widths: [20, 30, 40] })
    layOut(table)
    const markup = getTableMarkup(table, { row: 0, cell: 0 }, 0)!
    expect(markup.columns.map(Math.round)).toEqual([20, 30, 40])
    // Only the first row gets another height. The second is passed on as it was, which is why it
    // has no stated height afterwards.
    applyMarkup({ ...markup, columns: [25, 25, 50], rows: [{ top: 0, height: 12 }, markup.rows[1]!] })
    layOut(table)
    expect(table.layout.grid.map(Math.round)).toEqual([25, 25, 50])
    expect(table.rows.map(({ pr }) => pr.Height?.Value)).toEqual([12, undefined])
    const before = [table.grid, table.rows[0]!.pr]
    // Markup that is applied without having been dragged has to leave the grid and the row's
    // properties equal, so that a mere click on an edge changes nothing.
    applyMarkup(getTableMarkup(table, { row: 0, cell: 0 }, 0)!)
    expect([table.grid, table.rows[0]!.pr]).toEqual(before)
  })
})

describe('selection and cursor', () => {
  test('rows, columns and cells can be selected', () => {
    const table = textTable(['a;b;c', 'd;^;e', 'f;g>2'])
    // The indexes may come in either order and beyond the end: row 5 is limited to the last row,
    // 2, so only its two cells are selected.
    selectRows(table, 5, 2)
    expect(getSelectedCells(table).map(({ row }) => row)).toEqual([2, 2])
    selectCellRange(table, { row: 1, cell: 0 }, { row: 1, cell: 1 })
    // The second cell of row 1 continues b, so b is selected in its place. It comes first because
    // the places are in reading order. With `true`, the continuing cell is listed as well, which
    // makes three.
    expect(getSelectedCells(table)).toEqual([
      { row: 0, cell: 1 },
      { row: 1, cell: 0 },
    ])
    expect(getSelectedCells(table, true)).toHaveLength(3)
    enterCell(table, table.rows[0]!.cells[1])
    // The column is that of b. Row 1 has only a continuing cell there, which is left out, and in
    // row 2 the cell g matches because it starts in the same column.
    table.selectPart(c_oZylTableSelectionType.Column)
    expect(getSelectedCells(table)).toEqual([
      { row: 0, cell: 1 },
      { row: 2, cell: 1 },
    ])
  })

  test('typing empties the first selected cell, and Delete empties all', () => {
    const texts = (edit: (table: Table) => void) => {
      const table = textTable(['a;b', 'c;d'])
      // The container must count as having a selection as well. Its typing and deleting commands
      // start from there and would otherwise not see the selected cells of the table.
      containerOf(table.parent)!.selection.isUsed = true
      selectCellRange(table, { row: 0, cell: 1 }, { row: 1, cell: 1 })
      edit(table)
      return describeTable(table)
    }
    expect(texts(table => typeTextIn(containerOf(table.parent)!, 'x'))).toEqual(['a;x', 'c;d'])
    expect(texts(table => void removeSelected(containerOf(table.parent)!, 'backwards'))).toEqual(['a;', 'c;'])
  })

  test('the cursor moves through all cells, and enters a merged one at its start', () => {
    const table = textTable(['a;b', 'c;^'])
    const outer = containerOf(table.parent)!
    layOut(table)
    // The container holds the table at index 0 and an empty paragraph at index 1, so any other
    // index than 0 means that the cursor has left the table.
    const cursorPlace = () =>
      outer.cursor.index === 0 ? [table.currentCell?.row?.index, table.currentCell?.index] : 'below'
    const path = [cursorPlace()]
    for (let i = 0; i < 8; i++) {
      moveCursorRight(outer)
      path.push(cursorPlace())
    }
    // Typing left the cursor after a, so the first step already enters b. Cells b and c take two
    // steps each, before and after their letter. The continuing cell is skipped, and the last
    // steps stay in the paragraph below, where the text ends.
    expect(path.join(' ')).toBe('0,0 0,1 0,1 1,0 1,0 below below below below')
    moveCursorLeft(outer)
    expect(cursorPlace()).toEqual([1, 0])
    moveCursorToEnd(outer)
    // Both columns are 75 mm wide, so x = 140 is in the second. Its last row only continues b, and
    // the cursor goes to the start of the merge in row 0.
    table.moveCursorIntoLastLine(140)
    expect(table.currentCell).toBe(table.rows[0]!.cells[1])
    // The container's cursor is still in the paragraph below. It has to point to the table again,
    // or the following step down would start from that paragraph.
    outer.cursor.index = 0
    enterCell(table, table.rows[0]!.cells[0])
    moveCursorDown(outer)
    expect(cursorPlace()).toEqual([1, 0])
    moveCursorUp(outer)
    expect(cursorPlace()).toEqual([0, 0])
  })

  test('a selection of cells can be saved and restored', () => {
    const table = textTable(['a;b', 'c;d'])
    // The range is selected upwards. After restoring, the cells are still listed in reading order,
    // but the current cell is the one at the end of the selection, in row 0.
    selectCellRange(table, { row: 1, cell: 1 }, { row: 0, cell: 1 })
    const state = table.getSelectionState()
    table.removeSelection()
    expect(table.isSelectionUse()).toBe(false)
    table.setSelectionState(state)
    expect([getSelectedCells(table), table.currentCell]).toEqual([
      [
        { row: 0, cell: 1 },
        { row: 1, cell: 1 },
      ],
      table.rows[0]!.cells[1],
    ])
  })
})

describe('commands', () => {
  test('selected cells are copied alone, and can replace the texts of others', () => {
    const table = textTable(['a;b;c', 'd;e;f'])
    selectCellRange(table, { row: 0, cell: 1 }, { row: 1, cell: 2 })
    const copy = copyTable(table, { isSelectedOnly: true })!
    expect(describeTable(copy)).toEqual(['b;c', 'e;f'])
    expect(copy.grid).toEqual([50, 50])
    // The copied cells began at column 1 of the original. The copy must start at column 0 without
    // empty space before its rows.
    expect(copy.rows.map(row => row.getBefore().count)).toEqual([0, 0])
    enterCell(table, cellAt(table, { row: 0, cell: 0 }))
    expect(replaceCells(table, copy)).toBe(true)
    // The four copied texts go into the two rows and columns that start at the current cell. The
    // third column isn't covered and keeps c and f.
    expect(describeTable(table)).toEqual(['b;c;c', 'e;f;f'])
  })

  test.each([
    ['below and beside', ['a;b', 'c;d'], ['1;2', '3;4'], ['a;b;', 'c;1;2', ';3;4']],
    ['below merged cells', ['a;b', '^;c'], ['1;2', '3;4'], ['a;b;', '^;1;2', ';3;4']],
    ['nowhere if cells are merged differently', ['a;b', 'c>2'], ['1', '2'], undefined],
    ['nowhere if rows end at different columns', ['a;b', 'c'], ['1;2'], undefined],
  ])('cells that are missing for a pasted table are added: %s', (_name, rows, pasted, result) => {
    const table = textTable(rows)
    // Where a result is expected, the cursor is in the last cell, so a pasted table of 2 by 2
    // needs one more row and one more column. In the other cases it is in the first row, and the
    // refused command must leave the table as it was.
    enterCell(table, cellAt(table, { row: result ? 1 : 0, cell: 1 }))
    expect(replaceCells(table, textTable(pasted))).toBe(result !== undefined)
    expect(describeTable(table)).toEqual(result ?? rows)
  })

  test('text that is typed after adding a row or column goes there, and replaces no selected word', () => {
    const table = textTable(['a;b', 'c;d'])
    // The word b is selected so that typing would replace it if the selection survived. The new
    // row becomes current instead, and x goes into its first cell. The same is repeated with x and
    // a new column, where y is typed in the same row.
    selectAll(enterCell(table, table.rows[0]!.cells[1])!.content)
    addRows(table, 'after', 1)
    typeTextIn(table.currentCell!.content, 'x')
    selectAll(table.currentCell!.content)
    addColumns(table, 'after', 1)
    typeTextIn(table.currentCell!.content, 'y')
    expect(describeTable(table)).toEqual(['a;;b', 'x;y;', 'c;;d'])
  })

  test('a table can be split above a row', () => {
    const table = textTable(['a;b', '^;c', '^;d'])
    // There are no rows above row 0 that could stay in this table, so nothing is split.
    expect(splitTable(table, 0)).toBeUndefined()
    const next = splitTable(table, 1)!
    // The merge is cut in two. The text stays with its first part, and the first cell of the new
    // table starts a merge of its own, without text.
    expect([describeTable(table), describeTable(next)]).toEqual([['a;b'], [';c', '^;d']])
  })

  test('the cursor stays in its cell, or moves to the one that takes its place', () => {
    const at = (change: (table: Table) => unknown): unknown => {
      const table = textTable(['a;b;c', 'd;e;f', 'g;h;i', 'j;k;l'])
      layOut(table)
      enterCell(table, table.rows[2]!.cells[1])
      change(table)
      return describeText(table.currentCell!.content, { withMarks: false })
    }
    // The cursor starts in h. Removing its row moves k into its place, and removing its column
    // moves i there. After the split, h belongs to the new table, so the cursor of the old one
    // goes to the first cell of its last row, d.
    expect([removeRows, removeColumns, (table: Table) => splitTable(table, 2)].map(at)).toEqual(['k', 'i', 'd'])
  })

  test('distributing rows averages their heights, but cuts off no text', () => {
    const table = textTable(['a;b', 'c;d', 'e;f'])
    table.rows.forEach((row, i) => {
      rowFields.Height.set(
        row,
        new CTableRowHeight({ Value: 10 * (i + 1), HRule: i === 1 ? HRule.Exact : HRule.AtLeast }),
      )
    })
    layOut(table)
    expect(distributeRows(table)).toBe(true)
    // The heights 10, 20 and 30 average to 20. Each row keeps its own rule, so the exact one stays
    // exact.
    expect(table.rows.map(({ pr: { Height } }) => [Math.round(Height!.Value!), Height!.HRule])).toEqual([
      [20, HRule.AtLeast],
      [20, HRule.Exact],
      [20, HRule.AtLeast],
    ])
    expect(distributeRows(textTable(['a']))).toBe(false)
  })

  test('distributed rows are as high as the highest text needs, including borders and cell spacing', () => {
    const table = textTable(['a\nb\nc\nd', 'e', 'f'])
    tableFields.TableCellSpacing.set(table, 2)
    tableFields.TableBorders.set(table, new CTableBorders({ Top: line(1), Bottom: line(1), InsideH: line(1) }))
    // The table is distributed twice, because the first result must already be stable. If borders
    // or cell spacing were added to the stated height and then again by the layout, the rows would
    // grow with each round.
    const distributed = [1, 2].map(() => {
      layOut(table)
      distributeRows(table)
      layOut(table)
      // Rounding to three decimals hides differences of floating-point arithmetic, so a set of
      // size 1 means that the rows are equally high.
      return new Set(table.rows.map(({ parts }) => parts[0]!.height.toFixed(3)))
    })
    expect(distributed).toEqual([distributed[0], distributed[0]])
    expect(distributed[0]!.size).toBe(1)
  })

  test('setting nearly the same width changes nothing, and clearing the formatting can keep widths', () => {
    const table = textTable(['a'])
    setTableWidth(table, MeasureType.Mm, 50)
    const { pr } = table
    setTableWidth(table, MeasureType.Mm, 50.0005)
    // The setters replace the properties with a new record, so the same object shows that a
    // difference of 0.0005 mm wasn't stored at all.
    expect(table.pr).toBe(pr)
    clearTableFormatting(table, false)
    expect(table.pr.TableW?.W).toBe(50)
    clearTableFormatting(table)
    expect(table.pr.TableW).toBeUndefined()
  })

  test('rows added or removed as tracked changes stay until they are reviewed', () => {
    const table = textTable(['a;b', 'c;d', 'e;f'])
    trackChanges.isOn = true
    enterCell(table, table.rows[0]!.cells[0])
    addRows(table, 'after', 1)
    enterCell(table, table.rows[2]!.cells[0])
    // The row c;d existed before tracking, so it is only marked as removed and stays in the table.
    removeRows(table)
    expect(table.rows.map(({ reviewInfo }) => reviewInfo?.Type)).toEqual([
      undefined,
      ReviewType.Added,
      ReviewType.Removed,
      undefined,
    ])
    enterCell(table, table.rows[1]!.cells[0])
    // This row was itself added while tracking, so there is nothing to review: it disappears at
    // once, and three rows remain.
    removeRows(table)
    expect(table.rows).toHaveLength(3)
    trackChanges.isOn = false
    const rejected = copyTable(table, { withReviewInfo: true })!
    rejected.rejectRevisions({ isWhole: true })
    // The cursor is placed in the row marked as removed. When accepting deletes that row, the
    // cursor has to move to the cell that takes its place, which is f.
    enterCell(table, table.rows[1]!.cells[1])
    table.acceptRevisions({ isWhole: true })
    expect(getSelectedCells(table)).toEqual([{ row: 1, cell: 1 }])
    expect([describeTable(table), describeTable(rejected)]).toEqual([
      ['a;b', 'e;f'],
      ['a;b', 'c;d', 'e;f'],
    ])
  })

  test('while changes are tracked, a removed column keeps its text until it is reviewed, but is removed if empty', () => {
    const table = textTable(['a;b;', 'c;d;'])
    trackChanges.isOn = true
    enterCell(table, table.rows[0]!.cells[2])
    removeColumns(table)
    // The third column has no text, so it is removed immediately even though changes are tracked.
    expect(describeTable(table)).toEqual(['a;b', 'c;d'])
    enterCell(table, table.rows[0]!.cells[1])
    removeColumns(table)
    trackChanges.isOn = false
    const rejected = copyTable(table, { withReviewInfo: true })!
    rejected.rejectRevisions({ isWhole: true })
    table.acceptRevisions({ isWhole: true })
    // Accepting deletes the texts b and d but leaves their empty cells. Rejecting, done on a copy
    // because both start from the same state, brings back the texts.
    expect([describeTable(table), describeTable(rejected)]).toEqual([
      ['a;', 'c;'],
      ['a;b', 'c;d'],
    ])
  })

  test('a merged cell keeps its text when the removal of its first row is accepted', () => {
    const table = textTable(['a;b', '^;c'])
    trackChanges.isOn = true
    enterCell(table, table.rows[0]!.cells[1])
    removeRows(table)
    trackChanges.isOn = false
    table.acceptRevisions({ isWhole: true })
    // The text a belongs to the removed row, but the merge goes on in the next one. The continuing
    // cell there becomes the start and takes over the text.
    expect(describeTable(table)).toEqual(['a;c'])
  })

  test('rows that only continue a merged cell can be reviewed, too', () => {
    const table = textTable(['a', '^'])
    trackChanges.isOn = true
    table.markRemoved()
    trackChanges.isOn = false
    table.rejectRevisions({ isWhole: true })
    // The second row has no cell with text of its own, so its mark has to be cleared through the
    // row and not through the content of a cell.
    expect(table.rows.map(({ reviewInfo }) => reviewInfo)).toEqual([undefined, undefined])
  })
})

test('a handle moves its end of the selection, for cells and for text in a cell', () => {
  const table = textTable(['word two;c', 'd;e'])
  layOut(table)
  const text = containerOf(table.parent)!
  const cell = table.rows[0]!.cells[0]!
  const pointer = new PointerSelection(text)
  const { left, top } = table.getPartBounds(0)
  pointer.press(left + 3, top + 1, 0, { presses: 2 })
  pointer.grabHandle('start')
  // The double press selects the first word. Grabbing the start handle puts the cursor at that
  // end, so that dragging moves the start while the end stays fixed.
  expect([table.selection.isOfCells, describeText(cell.content)]).toEqual([false, '|[word] two'])
  selectCellRange(table, { row: 0, cell: 0 }, { row: 1, cell: 0 })
  pointer.grabHandle('start')
  // Cells are selected downwards, so `end` was in row 1. Grabbing the start handle swaps the two
  // ends without changing which cells are selected.
  expect([table.selection.end, getSelectedCells(table).length]).toEqual([{ row: 0, cell: 0 }, 2])
})

test('a selection of cells that cannot grow further stays as it is', () => {
  const table = textTable(['a;b;c', 'd;e;f'])
  selectCellRange(table, { row: 0, cell: 1 }, { row: 0, cell: 1 })
  const counts = Array.from({ length: 5 }, () => {
    table.moveCursorLeft({ extend: true })
    return getSelectedCells(table).length
  })
  // The first step adds a. The next one takes in the whole row of three cells, and further steps
  // must neither shrink the selection nor let it jump.
  expect(counts).toEqual([2, 3, 3, 3, 3])
})

test('huge column spans from damaged files are limited', () => {
  const table = textTable(['a;b', 'c;d'])
  // These values must be limited or ignored before use: columns are laid out one by one, so a span
  // of two billion would not finish, and NaN would spread into each computed position.
  cellFields.GridSpan.set(table.rows[0]!.cells[0]!, 2_000_000_000)
  rowFields.GridBefore.set(table.rows[1]!, -5)
  tableFields.TableStyleRowBandSize.set(table, 0)
  tableFields.TableCellSpacing.set(table, NaN)
  updateStructure(table)
  // Beside the huge cell, the row has one of a single column, so the total may be slightly above a
  // round limit for one span.
  expect(table.layout.columnCount).toBeLessThan(1002)
  repairVMerge(table)
  layOut(table)
  expect(table.layout.parts).toHaveLength(1)
})
