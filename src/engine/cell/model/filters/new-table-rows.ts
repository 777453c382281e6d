/** Gives new rows of a table the formulas and number formats of its columns. */
import { type CellFormat, CellNumberFormat } from '../../format/cell-format'
import { NumberFormatCache } from '../../format/numbers/number-format'
import { formatProperties } from '../../format/style-manager'
import { CellRectangle } from '../cell-rectangle'
import { copyCellFormula } from '../cells/cell-formula'
import { CellValueData, emptyValue } from '../cells/cell-value'
import { setValueData } from '../cells/cell-values'
import { codeOf } from '../cells/typed-value'
import { Range } from '../range/range'
import { changeFormats } from '../range/range-format'
import type { Worksheet } from '../worksheet'
import { isCopyOfCell } from './column-totals'

/** Completes rows that were inserted between the others. Only their parts inside of tables change. */
export function fillInsertedRows(sheet: Worksheet, inserted: CellRectangle): void {
  for (const { dataRange, hasHeaderRow } of sheet.tables) {
    const rows = dataRange?.intersection(inserted)
    if (!dataRange || !rows) continue
    // Inserted cells have the formats of the header above them.
    if (hasHeaderRow && rows.r1 === dataRange.r1) copyNumberFormats(sheet, rows, rows.r2 + 1)
    copyFormulas(sheet, rows, dataRange)
  }
}

/** Copies number formats from the row `from` to the cells below or above it that have none. */
export function copyNumberFormats(sheet: Worksheet, { c1, r1, c2, r2 }: CellRectangle, from: number): void {
  const codes = new Map<number, string>()
  sheet.visitExistingCells(new CellRectangle(c1, from, c2, from), ({ format }, _row, column) => {
    if (!hasGeneralFormat(format)) codes.set(column, codeOf(format))
  })
  for (const [column, code] of codes) {
    const num = new CellNumberFormat({ code })
    changeFormats(new Range(sheet, new CellRectangle(column, r1, column, r2)), formatProperties.num, (_place, before) =>
      hasGeneralFormat(before) ? num : before?.num,
    )
  }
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
  const neighbours = [r1 - 1, r2 + 1, r1 - 2, r2 + 2].filter(row => data.r1 <= row && row <= data.r2)
  const [source, other] = neighbours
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
