/*
 * Checks insertions and deletions of cells, rows and columns by the error id they return and by
 * what the sheets hold afterwards. The tests build their own small workbooks from text, in which
 * `|` separates the cells of a row. Where undo matters, a description of the workbook, taken after
 * the preparations, is compared with one taken once the change is undone. Row and column numbers
 * passed to the functions count from 0 and addresses count from 1, so `insertRows(sheet, 2)`
 * inserts above row 3.
 */
import { expect, test, vi } from 'vitest'
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { RgbColor } from '../../format/cell-colors'
import { BorderSide, BorderStyle, CellBorder } from '../../format/cell-border'
import { CellFill, FillPattern } from '../../format/cell-fill'
import { CellFormat } from '../../format/cell-format'
import { CondFormatType } from '../../format/format-names'
import { formatProperties } from '../../format/style-manager'
import { NameData } from '../../formula/defined-names'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../cell-rectangle'
import { CellValue } from '../cells/cell-value'
import { setTypedText } from '../cells/cell-values'
import { addComment } from '../comments/comment-changes'
import { CommentData } from '../comments/comment-data'
import { CondFormatRule } from '../conditional/cond-format-rule'
import { condFormats } from '../conditional/cond-format-store'
import { CondFormulaElement } from '../conditional/cond-formula'
import { setColumnsHidden, setRowsHidden } from '../lines/sheet-sizes'
import { setFormat } from '../range/range-format'
import { SheetHyperlink } from '../sheet-hyperlink'
import { describeWorkbook, testWorkbook } from '../workbook.test-model'
import type { Worksheet } from '../worksheet'
import { deleteCells, insertCells, insertColumns, insertRows, removeColumns, removeRows } from './insert-delete'

/**
 * `No` is the id that a successful call returns. The other three are the reasons for a refusal
 * that these tests expect.
 */
const { No, ArrayFormulaCutError, MergedAreaCutError, SheetEndError } = c_oZylError.ID
const at = (address: string) => CellRectangle.fromA1(address)!

// The calls on C1, C2 and F1 move one column of a two-column area, which would tear it apart. Row
// index 3 lies inside both C3:D4 and F3:G4. A merged area could grow there but an array formula
// can't, so the expected error is the one for the array formula.
test('An insertion or deletion that would cut a merged area or array formula is refused', () => {
  const workbook = testWorkbook({ Data: ['1 | 2'] })
  const sheet = workbook.sheets[0]!
  const arrayRange = at('F3:G4')
  sheet.visitEveryCell(arrayRange, cell => setTypedText(cell, '=A1:B1*2', { arrayRange }))
  sheet.merges.add(at('C3:D4'), undefined)
  const before = describeWorkbook(workbook)
  expect([
    insertCells(sheet, at('C1'), 'down'),
    deleteCells(sheet, at('C2'), 'up'),
    insertCells(sheet, at('F1'), 'down'),
    insertRows(sheet, 3),
    removeColumns(sheet, 5),
  ]).toEqual([MergedAreaCutError, MergedAreaCutError, ArrayFormulaCutError, ArrayFormulaCutError, ArrayFormulaCutError])
  // A refusal has to come before the first change to the sheet, so five refused calls leave the
  // description as it was.
  expect(describeWorkbook(workbook)).toBe(before)
  // These calls succeed because they leave the areas whole. Row index 2 is just above both areas
  // and column index 5 just before the array formula, so F3:G4 moves to F4:G5 and then to G4:H5.
  // The last call deletes exactly that range, so its address depends on the two insertions before
  // it.
  expect([insertRows(sheet, 2), insertColumns(sheet, 5), deleteCells(sheet, at('G4:H5'), 'up')]).toEqual([No, No, No])
})

// Contents, links and fills at the end of the sheet block an insertion that would push them off. A
// format that shows nothing in an empty cell doesn't, but it must still be kept for undo.
test('An insertion can push only invisible cells off the sheet, and undo restores them', () => {
  const workbook = testWorkbook()
  const sheet = workbook.sheets[0]!
  const fill = new CellFormat({ fill: new CellFill({ patternType: FillPattern.gray125 }) })
  const last = (change: Parameters<typeof sheet.changeCell>[2]) => sheet.changeCell(lastSheetRow, 1, change)
  last(cell => (cell.value = CellValue.number(1)))
  // The value is in the last row of column B. A new row and a cell inserted at B2 would both push
  // it off, while columns inserted from D on don't move it.
  expect([insertRows(sheet, 0), insertCells(sheet, at('B2'), 'down'), insertColumns(sheet, 3)]).toEqual([
    SheetEndError,
    SheetEndError,
    No,
  ])
  last(cell => cell.remove())
  sheet.hyperlinks.add(new CellRectangle(lastSheetColumn, 3), new SheetHyperlink({ location: 'A1' }))
  // The second call shows that the refused first one left the link in the last column, where it
  // still blocks the insertion.
  expect([insertColumns(sheet, 3), insertColumns(sheet, 3)]).toEqual([SheetEndError, SheetEndError])
  last(cell => (cell.format = fill))
  expect(insertRows(sheet, 0)).toBe(SheetEndError)
  expect(insertRows(testWorkbook().sheets[0]!, 0, lastSheetRow)).toBe(SheetEndError)
  // `quotePrefix` draws nothing in an empty cell, so this format may be lost, unlike the fill
  // before it.
  last(cell => (cell.format = new CellFormat({ quotePrefix: true })))
  const before = describeWorkbook(workbook)
  expect(insertRows(sheet, 0)).toBe(No)
  // The formatted cell was the last one with a record, so the count falls to 0. For one inserted
  // row, `endArea` gives just the row `lastSheetRow`, and the block copied from there is what can
  // bring the format back.
  expect(sheet.cellRowCount).toBe(0)
  workbook.history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
})

test.each(['XEZ:XFD', '1048570:1048576', 'A1048570:A1048576', 'XEZ3:XFD3'])(
  'A fill or link on %s, which continues to the end of the sheet, prevents no insertion',
  address => {
    const workbook = testWorkbook({ Data: ['1 | 2', '3'] })
    const sheet = workbook.sheets[0]!
    const fill = new CellFill({ patternType: FillPattern.solid, fgColor: new RgbColor({ rgb: 0xff0000 }) })
    setFormat(sheet.getRangeByAddress(address)!, formatProperties.fill, fill)
    sheet.hyperlinks.add(at(address), new SheetHyperlink({ location: 'A1' }))
    // The fill was set through a recorded action. Without this line, the undo loop below would go
    // back past `before` and remove the fill as well.
    workbook.history.clear()
    const before = describeWorkbook(workbook)
    // `lastSheetRow - 2` is a row index, not a count. It lies inside the ranges that reach the
    // last row, so this also covers an insertion in the middle of a filled area.
    expect([insertRows(sheet, 2), insertRows(sheet, lastSheetRow - 2), insertColumns(sheet, 1)]).toEqual([No, No, No])
    while (workbook.history.undo());
    expect(describeWorkbook(workbook)).toBe(before)
  },
)

test('New cells get the format of the row or column before them, but only the borders that both neighbours have', () => {
  const workbook = testWorkbook({ Data: ['1 | 2', '3 | 4'] })
  const sheet = workbook.sheets[0]!
  const line = new BorderSide({ style: BorderStyle.thin })
  const above = new CellFormat({ quotePrefix: true, border: new CellBorder({ start: line, top: line }) })
  const below = new CellFormat({ border: new CellBorder({ start: line, bottom: line }) })
  sheet.changeCell(0, 0, cell => (cell.format = above))
  sheet.changeCell(1, 0, cell => (cell.format = below))
  sheet.getColumn(0).outlineLevel = 2
  sheet.getColumn(0).width = 20
  // Two rows come in between A1 and A2. The check reads the second of them, because it must look
  // like the first one: `quotePrefix` comes from the cell above, the start border is in both
  // neighbours, and the top border is only in the upper one and is dropped.
  insertRows(sheet, 1, 2)
  const format = sheet.visitCell(2, 0, cell => cell?.format)
  expect([format?.quotePrefix, format?.border?.start?.hasLine(), format?.border?.top?.hasLine()]).toEqual([
    true,
    true,
    false,
  ])
  // B1 has a value but no format, so there is nothing to take over and the new row gets no cell in
  // that column.
  expect(sheet.visitCell(1, 1, cell => cell)).toBeUndefined()
  insertColumns(sheet, 1)
  // A new column joins the outline group of the column before it, but not its width of 20.
  expect([sheet.columns[1]?.outlineLevel, sheet.columns[1]?.width]).toEqual([2, undefined])
  // Nothing comes before row 0, so the new first row stays without formats.
  insertRows(sheet, 0)
  expect(sheet.visitCell(0, 0, cell => cell)).toBeUndefined()
})

test('New rows and columns are visible on a sheet that hides all unused ones', () => {
  const sheet = testWorkbook({ Data: ['1 | 2'] }).sheets[0]!
  // Hiding all lines first and then showing the first two makes hidden the default of the sheet.
  // New lines have no record and would follow that default if `showNewLines` didn't give them one.
  setRowsHidden(sheet, true, 0, lastSheetRow)
  setRowsHidden(sheet, false, 0, 1)
  setColumnsHidden(sheet, true, 0, lastSheetColumn)
  setColumnsHidden(sheet, false, 0, 1)
  const shownLines = () => [10 - sheet.countHiddenRows(0, 10), 10 - sheet.countHiddenColumns(0, 10)]
  for (const line of [0, 1]) {
    insertRows(sheet, line)
    insertColumns(sheet, line)
  }
  // Two lines were visible and two were inserted among them, which makes 4 of the first 10. The
  // loop made four separate actions, hence four steps of undo and redo.
  expect(shownLines()).toEqual([4, 4])
  const { history } = sheet.workbook
  for (let step = 0; step < 4; step++) history.undo()
  expect(shownLines()).toEqual([2, 2])
  for (let step = 0; step < 4; step++) history.redo()
  expect(shownLines()).toEqual([4, 4])
})

test('Deleting a column brings no new one into view on a sheet that hides all columns after the used ones', () => {
  const sheet = testWorkbook({ Data: ['1 | 2 | 3'] }).sheets[0]!
  setColumnsHidden(sheet, true, 3, lastSheetColumn)
  // Counts over the whole sheet, because the column that could wrongly appear comes in at the far
  // end and not next to the used ones.
  const countShown = () => lastSheetColumn + 1 - sheet.countHiddenColumns(0, lastSheetColumn + 1)
  removeColumns(sheet, 1)
  const { history } = sheet.workbook
  const counts = [countShown()]
  for (const step of ['undo', 'redo', 'undo'] as const) {
    history[step]()
    counts.push(countShown())
  }
  // Three columns are visible at first. Deleting one leaves 2, since the column that comes in at
  // the end is hidden too; otherwise the count would stay at 3. Undo must bring back exactly the
  // deleted one.
  expect(counts).toEqual([2, 3, 2, 3])
})

// The rows change from index 5 and then from index 3, so the smaller index 3 is reported, together
// with column 2. The action, its undo and its redo cause one event each, which makes three equal
// calls.
test('The view is informed once per action about the first changed row and column', () => {
  const workbook = testWorkbook({ Data: ['1'] })
  const [sheet] = workbook.sheets
  const hear = vi.fn()
  workbook.eventBus.handle('linesChanged', hear)
  workbook.history.runAction(0, () => {
    insertRows(sheet!, 5)
    removeRows(sheet!, 3)
    insertColumns(sheet!, 2)
  })
  workbook.history.undo()
  workbook.history.redo()
  expect(hear.mock.calls).toEqual(Array.from({ length: 3 }, () => [sheet!.id, { row: 3, column: 2 }]))
})

test('A merged area that loses its first cells keeps its text, format, link and comment, and its borders stay', () => {
  const workbook = testWorkbook({ Data: ['Title'] })
  const { history } = workbook
  const sheet = workbook.sheets[0]!
  const line = new BorderSide({ style: BorderStyle.thin })
  const bottom = new CellFormat({ border: new CellBorder({ bottom: line }) })
  // Keeps the preparations out of the history, so that the undo loop at the end stops at `before`.
  history.withoutRecording(() => {
    sheet.changeCell(0, 0, cell => (cell.format = new CellFormat({ quotePrefix: true })))
    sheet.changeCell(2, 0, cell => (cell.format = bottom))
    sheet.merges.add(at('A1:B3'), undefined)
    sheet.hyperlinks.add(at('A1'), new SheetHyperlink({ location: 'A9' }))
    addComment(sheet, new CommentData({ id: 'note', row: 0, column: 0 }))
  })
  const before = describeWorkbook(workbook)
  const describeTitle = () => {
    const [{ row, column }] = sheet.comments as [CommentData]
    const format = sheet.visitCell(0, 0, cell => cell?.format)
    return [
      sheet.visitCell(0, 0, cell => cell?.text),
      sheet.getMergedArea(0, 0)?.toA1(),
      sheet.hyperlinks.at(0, 0)?.data.location,
      `comment ${row} ${column}`,
      format?.quotePrefix && 'prefix',
      format?.border?.bottom?.hasLine() && 'line',
    ]
  }
  // The steps build on each other. The bottom border belongs to A3, so it reaches the first cell
  // only when two rows are gone and A1:B1 is left. Removing column A then takes the border with it
  // and leaves a single cell, which is no longer merged, but the title, link and comment move on
  // to it.
  const steps: [() => unknown, unknown[]][] = [
    [() => deleteCells(sheet, at('A1:B1'), 'up'), ['Title', 'A1:B2', 'A9', 'comment 0 0', 'prefix', undefined]],
    [() => removeRows(sheet, 0), ['Title', 'A1:B1', 'A9', 'comment 0 0', 'prefix', 'line']],
    [() => removeColumns(sheet, 0), ['Title', undefined, 'A9', 'comment 0 0', 'prefix', undefined]],
  ]
  for (const [change, expected] of steps) {
    change()
    expect(describeTitle()).toEqual(expected)
  }
  const after = describeWorkbook(workbook)
  while (history.undo());
  expect(describeWorkbook(workbook)).toBe(before)
  while (history.redo());
  expect(describeWorkbook(workbook)).toBe(after)
})

test('Merged and linked columns stay whole when rows are inserted and deleted, and keep their text', () => {
  const workbook = testWorkbook({ Data: [' |  |  |  |  | Title'] })
  const { history } = workbook
  const sheet = workbook.sheets[0]!
  sheet.merges.add(at('F:G'), undefined)
  sheet.hyperlinks.add(at('B:B'), new SheetHyperlink({ location: 'A1' }))
  // F1 is the first cell of the merged columns throughout: after column F is removed, the former
  // column G takes its place. An inserted row moves cells down, so the title has to be brought
  // back to row 1.
  const describeAreas = () => [
    ...[...sheet.merges.all(), ...sheet.hyperlinks.all()].map(({ range }) => range.toA1()),
    sheet.visitCell(0, 5, cell => cell?.text),
  ]
  const before = describeAreas()
  insertRows(sheet, 0)
  expect(describeAreas()).toEqual(before)
  history.undo()
  removeColumns(sheet, 5)
  removeRows(sheet, 0)
  expect(describeAreas()).toEqual(['F:F', 'B:B', 'Title'])
  history.undo()
  history.undo()
  expect(describeAreas()).toEqual(before)
})

test.each([
  ['a row is inserted above merged columns', 'F:G', (sheet: Worksheet) => insertRows(sheet, 0)],
  ['a merged area loses its first row', 'F1:G3', (sheet: Worksheet) => removeRows(sheet, 0)],
  ['a merged area loses its first column', 'F1:G3', (sheet: Worksheet) => removeColumns(sheet, 5)],
])('Formulas, names and rules go on reading a title when %s', (_change, area, change) => {
  const workbook = testWorkbook({ Data: [' |  |  |  |  | Title', '', '', '=F1'], Other: ['=Data!F1', '=Heading'] })
  const { dependencyGraph, history } = workbook
  const [sheet, other] = workbook.sheets as [Worksheet, Worksheet]
  const ruleElements = [new CondFormulaElement({ Text: '$F$1="Title"' })]
  const rule = new CondFormatRule({ type: CondFormatType.expression, ranges: [at('A4:A9')], ruleElements })
  history.withoutRecording(() => {
    sheet.merges.add(at(area), undefined)
    dependencyGraph.names.replace(
      undefined,
      new NameData({ name: 'Heading', reference: 'Data!$F$1', isTable: false, sheetId: undefined }),
    )
    condFormats.add(sheet, rule)
  })
  const before = describeWorkbook(workbook)
  change(sheet)
  const [{ ranges, formulas }] = sheet.conditionalFormats as [CondFormatRule]
  // The formula in A4 moves with the rows, and so does the rule on A4:A9. The first row of the
  // rule's range therefore finds the formula again: index 4 after the insertion, 2 after the row
  // is removed, and 3 after the column is removed.
  const readers = [
    sheet.getRangeByIndexes(ranges![0]!.r1, 0),
    ...['A1', 'A2'].map(cell => other.getRangeByAddress(cell)!),
  ]
  expect(readers.map(reader => reader.getValueText())).toEqual(['Title', 'Title', 'Title'])
  // The title is in F1 again after all three changes, so `$F$1` in the rule must not be shifted.
  expect(formulas).toEqual(rule.formulas)
  const after = describeWorkbook(workbook)
  history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
  history.redo()
  expect(describeWorkbook(workbook)).toBe(after)
})

test.each([
  {
    change: 'most rows of a merged area are removed',
    merged: ['A1:A3'],
    rows: ['100', '', '', '50'],
    // Rows 1 and 2 go, and the title 100 moves to the remaining row of the merged area. A1 follows
    // it, while A2 and A1:A2 are lost. A1:A4 still covers the title and the 50 below it, which
    // gives 150.
    remove: (sheet: Worksheet) => removeRows(sheet, 0, 1),
    formulas: '=Data!A1 | =Data!A2 | =SUM(Data!A1:A2) | =SUM(Data!A1:A4)',
    results: ['100', '#REF!', '#REF!', '150'],
  },
  {
    change: 'merged areas of several widths lose their first columns',
    merged: ['A1:C1', 'A2:D2'],
    rows: ['10 |  |  | 7', '20', '30'],
    // Column C becomes column A and receives both titles, so A1:A2 gives 10 + 20. B1:B2 is deleted
    // entirely. A1:C2 shrinks to what is left of it and must not take in the 7 from D1.
    remove: (sheet: Worksheet) => removeColumns(sheet, 0, 1),
    formulas: '=SUM(Data!A1:A2) | =SUM(Data!B1:B2) | =SUM(Data!A1:C2)',
    results: ['30', '#REF!', '30'],
  },
  {
    change: 'a merged area with contents in covered cells loses its first rows',
    merged: ['A1:A4', 'B2:B4'],
    rows: ['1', '2', '3 | 3', '4'],
    // The first cell of B2:B4 is empty. It counts as the content of the area even though the
    // covered cell B3 holds a 3, so the sum is 0 and not 3.
    remove: (sheet: Worksheet) => removeRows(sheet, 0, 1),
    formulas: '=Data!A1 | =Data!A2 | =SUM(Data!B2:B4)',
    results: ['1', '4', '0'],
  },
])('Formulas read no other cells when $change', ({ merged, rows, remove, formulas, results }) => {
  const workbook = testWorkbook({ Data: rows, Sums: [formulas] })
  const { history } = workbook
  const [sheet, sums] = workbook.sheets as [Worksheet, Worksheet]
  history.withoutRecording(() => merged.forEach(area => sheet.merges.add(at(area), undefined)))
  const before = describeWorkbook(workbook)
  remove(sheet)
  expect(results.map((_, column) => sums.getRangeByIndexes(0, column).getValueText())).toEqual(results)
  const after = describeWorkbook(workbook)
  history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
  history.redo()
  expect(describeWorkbook(workbook)).toBe(after)
})

// A title in a merged area is brought back to its first cell, but a cell of an array formula can't
// be moved alone. Here the whole array formula must move by one row instead.
test.each([
  ['a merged area above it loses its first row', 'A1:B4', 'A2:A5', 'A1:A4', (sheet: Worksheet) => removeRows(sheet, 0)],
  ['a row is inserted above merged columns', 'A:B', 'A1:A3', 'A2:A4', (sheet: Worksheet) => insertRows(sheet, 0)],
])('An array formula stays whole when %s', (_, merged, range, rangeAfter, change) => {
  const workbook = testWorkbook({ Data: ['1'] })
  const { history } = workbook
  const sheet = workbook.sheets[0]!
  const cells = sheet.getRangeByAddress(range)!
  history.withoutRecording(() => sheet.merges.add(at(merged), undefined))
  cells.setValueText('=J1*2', { arrayRange: cells.rectangle })
  const before = describeWorkbook(workbook)
  change(sheet)
  // The description names the array range once for each of its cells. Splitting at that text gives
  // one part more than there are cells, so 5 parts for A1:A4 and 4 for A2:A4.
  expect(describeWorkbook(workbook).split(` in ${rangeAfter} `)).toHaveLength(1 + cells.rectangle.height)
  history.undo()
  expect(describeWorkbook(workbook)).toBe(before)
})

test('Ranges are cut to the sheet, and their corners may be in any order', () => {
  const workbook = testWorkbook({ Data: ['1 | 2', '3 | 4'] })
  const [sheet] = workbook.sheets
  // The corners are given in reverse, and column -5 is off the sheet. What remains is A1:A2, so
  // the 4 moves from B2 to A2.
  expect(deleteCells(sheet!, new CellRectangle(0, 1, -5, 0), 'left')).toBe(No)
  expect(sheet!.visitCell(1, 0, cell => cell?.number)).toBe(4)
  // A range entirely below the last row has nothing left after cutting, which is an error and not
  // a deletion of nothing.
  expect(removeRows(sheet!, lastSheetRow + 5)).not.toBe(No)
})
