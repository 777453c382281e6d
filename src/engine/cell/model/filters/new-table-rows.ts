/** Gives new rows of a table the formulas and formats of its columns. */
import { CellFormat } from '../../format/cell-format'
import { NumberFormatCache } from '../../format/numbers/number-format'
import { DefaultStyles, styleCache } from '../../format/style-cache'
import { formatProperties } from '../../format/style-manager'
import { CellRectangle } from '../cell-rectangle'
import { copyCellFormula } from '../cells/cell-formula'
import { CellValueData, emptyValue } from '../cells/cell-value'
import { setValueData } from '../cells/cell-values'
import { codeOf } from '../cells/typed-value'
import { changeCellFormats, formatWith } from '../range/cell-formats'
import type { Worksheet } from '../worksheet'
import { isCopyOfCell } from './column-totals'

/** Completes rows that were inserted between the others. Only their parts inside of tables change. */
export function fillInsertedRows(sheet: Worksheet, inserted: CellRectangle): void {
  for (const { dataRange, hasHeaderRow } of sheet.tables) {
    const rows = dataRange?.intersection(inserted)
    if (!dataRange || !rows) continue
    // Inserted cells have the formats of the header above them.
    if (hasHeaderRow && rows.r1 === dataRange.r1) copyFormats(sheet, rows, dataRange, { replaces: true })
    copyFormulas(sheet, rows, dataRange)
  }
}

/**
 * Gives new rows of a table the formats of their columns. `data` has the other rows. The whole format is copied if the
 * two nearest rows look the same, and if the new cell has no look of its own. Otherwise, the cell only gets the number
 * format if it has none. With `replaces`, the look of the new cells doesn't count.
 */
export function copyFormats(
  sheet: Worksheet,
  rows: CellRectangle,
  data: CellRectangle,
  { replaces = false } = {},
): void {
  const { c1, r1, c2, r2 } = rows
  const [source, other] = nearestRows(rows, data)
  if (source === undefined) return
  const formatsIn = (row: number): (CellFormat | undefined)[] => {
    const formats: (CellFormat | undefined)[] = []
    sheet.visitEveryCell(new CellRectangle(c1, row, c2, row), ({ format }) => void formats.push(format))
    return formats
  }
  const others = formatsIn(other ?? source)
  for (const [i, format] of formatsIn(source).entries()) {
    const isShared = lookOf(format) === lookOf(others[i])
    const cells = new CellRectangle(c1 + i, r1, c1 + i, r2)
    const formatFor = (before: CellFormat | undefined): CellFormat | undefined => {
      const look = isShared && (replaces || lookOf(before) === lookOf(undefined)) ? format : before
      const { num } = (hasGeneralFormat(before) ? format : before) ?? {}
      const complete = num ? formatWith(look, formatProperties.num, num) : look
      // The mark of a text that was typed with an apostrophe belongs to its cell.
      return formatWith(complete, formatProperties.quotePrefix, before?.quotePrefix)
    }
    changeCellFormats(sheet, cells, formatFor, { creates: true })
  }
}

/** Returns the parts of a format that can be seen in any cell. Equal parts are the same object. */
function lookOf(format: CellFormat | undefined): CellFormat {
  const { font, fill, border, align } = format?.over(DefaultStyles.format) ?? DefaultStyles.format
  return styleCache.internFormat(new CellFormat({ font, fill, border, align }))
}

function hasGeneralFormat(format: CellFormat | undefined): boolean {
  return NumberFormatCache.get(codeOf(format)).isGeneral()
}

/**
 * Copies formulas to new rows within the data of a table. A formula is copied if the cells above and below the new rows
 * share it. At an edge of the table, the two next cells count, or a single one if there are no more. Only blank cells
 * get formulas.
 */
export function copyFormulas(sheet: Worksheet, rows: CellRectangle, data: CellRectangle): void {
  const { r1, r2 } = rows
  const [source, other] = nearestRows(rows, data)
  if (source === undefined) return
  const columns: number[] = []
  sheet.visitExistingCells(new CellRectangle(rows.c1, source, rows.c2, source), cell => {
    if (cell.formula && !cell.formula.array && (other === undefined || isCopyOfCell(cell, other))) {
      columns.push(cell.column)
    }
  })
  for (const column of columns) {
    for (let row = r1; row <= r2; row++) {
      const formula = sheet.visitCell(source, column, cell => cell && copyCellFormula(cell, { sheet, row, column }))
      sheet.changeCell(row, column, cell => {
        if (formula && cell.isEmpty()) setValueData(cell, new CellValueData(emptyValue, formula.text))
      })
    }
  }
}

/** Returns the rows of the data that are nearest to the new ones: one on each side first, then the next ones. */
const nearestRows = ({ r1, r2 }: CellRectangle, data: CellRectangle): readonly number[] =>
  [r1 - 1, r2 + 1, r1 - 2, r2 + 2].filter(row => data.r1 <= row && row <= data.r2)
