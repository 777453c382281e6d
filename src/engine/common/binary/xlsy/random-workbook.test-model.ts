/** A workbook after random edits of many kinds, for tests of saving and opening. */
import { Random } from '../../../../../test/random'
import { BorderSide, BorderStyle, CellBorder } from '../../../cell/format/cell-border'
import { RgbColor } from '../../../cell/format/cell-colors'
import { CellFill, FillPattern } from '../../../cell/format/cell-fill'
import { alignmentProperties, fontProperties, formatProperties } from '../../../cell/format/style-manager'
import { enterArrayFormula, fillFormula } from '../../../cell/formula/range-formulas.test-model'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../../cell/model/cell-rectangle'
import { addCellWatch } from '../../../cell/model/cell-watches'
import { setTypedText } from '../../../cell/model/cells/cell-values'
import { addComment } from '../../../cell/model/comments/comment-changes'
import { CommentData } from '../../../cell/model/comments/comment-data'
import { AutoFilterModel } from '../../../cell/model/filters/auto-filter'
import { FilterColumn } from '../../../cell/model/filters/filter-column'
import { ValueFilter } from '../../../cell/model/filters/value-filter'
import { changePageBreak } from '../../../cell/model/page/page-breaks'
import { setBorder } from '../../../cell/model/range/range-borders'
import { clearRange } from '../../../cell/model/range/range-clear'
import { setFormat, setNumberFormat } from '../../../cell/model/range/range-format'
import { addHyperlink } from '../../../cell/model/range/range-hyperlinks'
import { mergeCells } from '../../../cell/model/range/range-merge'
import { SheetHyperlink } from '../../../cell/model/sheet-hyperlink'
import { changeOutlineLevels } from '../../../cell/model/lines/sheet-outline'
import { renameWorksheet, setFrozenCell, setSheetHidden, setViewSetting } from '../../../cell/model/sheet-settings'
import { setColumnWidth, setRowHeight, setRowsHidden } from '../../../cell/model/lines/sheet-sizes'
import { addSparklineGroup } from '../../../cell/model/sparklines/sparkline-changes'
import { Sparkline, SparklineGroup } from '../../../cell/model/sparklines/sparkline-group'
import {
  insertCells,
  insertColumns,
  insertRows,
  removeColumns,
  removeRows,
} from '../../../cell/model/structure/insert-delete'
import { moveBlock } from '../../../cell/model/structure/move-block'
import { replaceSheetFilter, replaceTable } from '../../../cell/model/tables/table-changes'
import { columnNamesFromHeader } from '../../../cell/model/tables/table-column-names'
import { TablePart } from '../../../cell/model/tables/table-part'
import type { Workbook } from '../../../cell/model/workbook'
import { initCellStyles } from '../../../cell/model/book/workbook-styles'
import { copyWorksheet, createWorksheet, moveWorksheet } from '../../../cell/model/book/workbook-sheets'
import { testWorkbook } from '../../../cell/model/workbook.test-model'

/** Number of rows and columns in which random edits begin. */
const size = 8

/**
 * One `Random`, made from the seed, makes all choices, so a failing test can repeat its edits with
 * the same `seed` and `steps`. Adding, removing or reordering draws changes the workbook that a
 * seed stands for.
 */
export function randomWorkbook(seed: number, steps = 40): Workbook {
  const random = new Random(seed)
  // The cells cover numbers, texts, a boolean, an error and formulas. `=A2*2` in C3 gives 10 from
  // the 5 in A2, and `=B1&"x"` in C4 gives the text 2x.
  const rows = ['Name | 2 | 3', '5 | text | 7', '9 | TRUE | =A2*2', '13 | =1/0 | =B1&"x"']
  // The second name has a space and an apostrophe, so formulas must quote it and double the
  // apostrophe: `'It''s other'!A1`.
  const workbook = testWorkbook({ Data: rows, "It's other": rows })
  initCellStyles(workbook)
  // Each edit is an action of its own in the history. `void` drops the result, because edits
  // return values of different types.
  for (let step = 0; step < steps; step++) workbook.history.runAction(0, () => void editOnce(workbook, random))
  return workbook
}

/**
 * The values that edits share are drawn first, in a fixed order, even if the chosen edit uses none
 * of them. The sheets are looked up anew in each step, because earlier steps can add, move or
 * rename them.
 */
function editOnce(workbook: Workbook, random: Random): unknown {
  const { sheets, dependencyGraph } = workbook
  const sheet = sheets[random.below(sheets.length)]!
  const [r1, c1] = [random.below(size), random.below(size)]
  // The block has one to three rows and columns. `CellRectangle` takes the column before the row,
  // while `getRangeByIndexes` takes the row first. With `c1` 2, `r1` 5 and draws of 1 and 2, the
  // block is C6:D8.
  const block = new CellRectangle(c1, r1, c1 + random.below(3), r1 + random.below(3))
  const { r2, c2 } = block
  // The block is listed twice among four choices, so that whole rows and whole columns together
  // come up about as often as the block.
  const part = random.pick(
    block,
    block,
    new CellRectangle(0, r1, lastSheetColumn, r2),
    new CellRectangle(c1, 0, c2, lastSheetRow),
  )
  const range = sheet.getRangeByIndexes(part.r1, part.c1, part.r2, part.c2)
  // Unlike `range`, this is the small block in every case. Borders, merges and links use it, so
  // they don't spread over whole rows or columns.
  const cells = sheet.getRangeByIndexes(r1, c1, r2, c2)
  const change = (text: string) => sheet.changeCell(r1, c1, cell => setTypedText(cell, text))
  // The bound is exclusive, so the colors go from 0 to 0xFFFFFF.
  const color = new RgbColor({ rgb: random.below(0x1000000) })
  const side = new BorderSide({ style: BorderStyle.thin, color })
  // The string has one letter for each of the `size` columns and must grow with `size`. Column 2
  // and row 5 give C6.
  const address = `${'ABCDEFGH'[c1]!}${r1 + 1}`
  // One draw that edits use in their own ways: to set or clear a format, to copy or move a block,
  // to hide or show rows.
  const isThere = random.pick(true, false)
  // If `areRows` is false, `r1` and `r2` count as columns.
  const lines = { areRows: isThere, first: r1, last: r2 }
  // The list holds functions, and the call after `pick` runs just the chosen one. Draws inside a
  // function happen only when it runs, so edits use up different amounts of random numbers. Some
  // steps change nothing, such as adding a sheet when there are four.
  return random.pick<readonly (() => unknown)[]>(
    () => change(random.pick('7', '-1.5', 'été', '', "'012", '12%', '1/2/2020', 'FALSE')),
    () => change(random.pick('=A1+Total', '=NOW()', "='It''s other'!A1", '=SUM(A:A)', '=NOSUCH(1)', '=IF(A1=1,"",2)')),
    () => change(`=${block.toA1()}*2`),
    () => fillFormula(sheet, new CellRectangle(c1, r1, c2, r1 + 4), random.pick('A1+$B$2', 'SUM(B1:C2)')),
    () => enterArrayFormula(sheet, block, '=K1:M3*2'),
    () => setFormat(range, fontProperties.bold, isThere),
    () => setFormat(range, alignmentProperties.wrapText, isThere),
    () => setFormat(range, formatProperties.fill, new CellFill({ patternType: FillPattern.solid, fgColor: color })),
    () => setNumberFormat(range, random.pick('0.00', '0.0 "km"', 'General', 'dd/mm/yyyy')),
    () => setBorder(cells, new CellBorder({ top: side, start: side })),
    () => clearRange(range, random.pick('contents', 'formats', 'all')),
    () => mergeCells(cells),
    () => addHyperlink(cells, new SheetHyperlink({ hyperlink: 'https://example.com/?a=1&b' })),
    () => addHyperlink(cells, new SheetHyperlink({ locationSheet: "It's other", locationRange: 'B2' }).buildLocation()),
    () => insertRows(sheet, r1, r2),
    () => removeRows(sheet, r1, r1),
    () => insertColumns(sheet, c1, c2),
    () => removeColumns(sheet, c1, c1),
    () => insertCells(sheet, block, 'down'),
    () => moveBlock(sheet, block, { row: random.below(size), column: random.below(size) }, { isCopy: isThere }),
    () => setRowHeight(sheet, random.pick(20, 33.25), r1, r2, isThere),
    () => setRowsHidden(sheet, isThere, r1, r2),
    () => setColumnWidth(sheet, random.pick(4, 20), c1, isThere ? c2 : lastSheetColumn),
    () => changeOutlineLevels(sheet, lines, level => level + 1),
    () => setViewSetting(sheet, random.pick('showGridLines', 'showZeros', 'rightToLeft'), isThere),
    () => setFrozenCell(sheet, { row: random.below(3), column: random.below(3) }),
    () => setSheetHidden(sheet, isThere),
    () => sheets.length < 4 && createWorksheet(workbook, random.below(sheets.length + 1)),
    () => sheets.length < 4 && copyWorksheet(workbook, sheet),
    () => moveWorksheet(workbook, random.below(sheets.length), 0),
    () => renameWorksheet(sheet, `Sheet ${random.below(100)}`),
    () => {
      // `Total` belongs to the whole workbook, the print names to the sheet. Until this edit has
      // defined `Total`, the formula `=A1+Total` above refers to a missing name.
      const [name, sheetId] = random.pick(['Total', undefined], ['Print_Area', sheet.id], ['Print_Titles', sheet.id])
      return dependencyGraph.editName(undefined, {
        name,
        sheetId,
        reference: `'${sheet.name.replaceAll("'", "''")}'!$A$1`,
        isTable: false,
      })
    },
    () => changePageBreak(sheet, isThere, undefined, { id: r1 + 1, min: 0, max: 16 }),
    () => addCellWatch(sheet, new CellRectangle(c1, r1)),
    () => {
      // A whole number of seconds in milliseconds. The ids below are made from it, and their first
      // letters keep a comment and its reply apart.
      const time = String(1_600_000_000_000 + 1000 * random.below(1e6))
      const reply = new CommentData({ id: `r${time}`, text: 'Yes', userName: 'Bo', userId: 'b', utcTime: time })
      const text = 'Is that right?'
      return addComment(
        sheet,
        new CommentData({
          id: `c${time}`,
          row: r1,
          column: c1,
          text,
          time,
          userName: 'Al',
          userId: 'a',
          replies: [reply],
        }),
      )
    },
    () => {
      // Two arguments make a rectangle of one cell. The formula names the sheet `Data` even if an
      // earlier step has renamed it.
      const location = new CellRectangle(c1, r1)
      return addSparklineGroup(
        sheet,
        new SparklineGroup({
          markers: isThere,
          colorHigh: color,
          sparklines: [new Sparkline({ formula: `Data!A1:${address}`, location })],
        }),
      )
    },
    () => {
      const values = new ValueFilter({ values: ['1', 'x'], blank: isThere })
      const filterColumns = [new FilterColumn({ colId: 0, filters: values })]
      // Passing undefined takes the sheet's filter away. Otherwise the range goes one row past the
      // block, so that even a block of one row has a row below the header.
      return replaceSheetFilter(
        sheet,
        isThere ? new AutoFilterModel({ ref: new CellRectangle(c1, r1, c2, r2 + 1), filterColumns }) : undefined,
      )
    },
    () => {
      // The table has four rows in columns K to M, below and to the right of the cells where other
      // edits begin. With `r1` 5 it is K26:M29.
      const ref = new CellRectangle(10, 20 + r1, 12, 23 + r1)
      // A sheet that has a table gets no other, so this edit can't make two that overlap.
      if (sheet.tables.length > 0) return undefined
      // The header texts must be in the cells before the table is made, because
      // `columnNamesFromHeader` takes the column names from there.
      for (const column of [10, 11, 12]) sheet.getRangeByIndexes(ref.r1, column).setValueText(`Head ${column}`)
      const displayName = dependencyGraph.nextTableName()
      return replaceTable(
        sheet,
        undefined,
        new TablePart({ ref, displayName, columns: columnNamesFromHeader(sheet, ref) }),
      )
    },
  )()
}
