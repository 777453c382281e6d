/** Formats of a range: of its cells and, if it consists of whole rows or columns, of the new cells there. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import type { CellFont } from '../../format/cell-font'
import { CellFormat, CellNumberFormat } from '../../format/cell-format'
import { formatProperties, type FormatProperty } from '../../format/style-manager'
import type { Cell } from '../cells/cell'
import { TextRun } from '../cells/cell-access'
import { transformRuns } from '../cells/cell-fonts'
import type { CellRectangle } from '../cell-rectangle'
import { formatAsProtected } from '../protection/sheet-protection'
import type { CellPosition } from '../sheet-selection'
import type { Worksheet } from '../worksheet'
import { changeCellFormats, formatWith } from './cell-formats'
import { getLineFormat, replaceLineFormat, setLineFormatPart } from './line-formats'
import type { Range } from './range'
import { cellParts, hasLineFormats, visitLines, type LinePlace } from './range-traversal'

/**
 * Sets a format property in the whole range, including each run of rich text. Undefined restores the default of the
 * workbook.
 */
export function setFormat<Value>(range: Range, property: FormatProperty<Value>, value: Value): void {
  changeFormats(range, property, () => value)
}

export function setNumberFormat(range: Range, code: string): void {
  setFormat(range, formatProperties.num, new CellNumberFormat({ code }))
}

/**
 * Sets a property of every cell, row and column of the range to the result of `valueFor`, which gets the position and
 * the current format. For cells the position is that of the first cell of their area in `areas`.
 */
export function changeFormats<Value>(
  range: Range,
  property: FormatProperty<Value>,
  valueFor: (place: Partial<CellPosition>, before: CellFormat | undefined) => Value,
  areas: readonly CellRectangle[] = [range.rectangle],
): void {
  const { sheet } = range
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    // Cells come before rows and columns, because new cells start with the old formats of their row and column.
    for (const { cells, creates } of cellParts(range, { creates: true })) {
      for (const area of areas) {
        const part = cells.intersection(area)
        const place = { row: area.r1, column: area.c1 }
        if (part) changePart(sheet, part, property, before => valueFor(place, before), creates)
      }
    }
    visitLines(
      range,
      line => {
        const value = valueFor(line.isRow ? { row: line.index } : { column: line.index }, getLineFormat(sheet, line))
        // Rows without a format are skipped if the whole sheet is selected, because they use the format of all columns.
        if (!isPassedOver(range, line)) setLineFormatPart(sheet, line, property, value)
      },
      { creates: true },
    )
  })
}

function isPassedOver({ sheet, kind }: Range, line: LinePlace): boolean {
  return line.isRow && kind === c_oZylSelectionType.RangeMax && !getLineFormat(sheet, line)
}

function changePart<Value>(
  sheet: Worksheet,
  cells: CellRectangle,
  property: FormatProperty<Value>,
  valueFor: (before: CellFormat | undefined) => Value,
  creates: boolean,
): void {
  const texts = textsWithRuns(sheet, cells).map(({ row, column, format }) => ({ row, column, value: valueFor(format) }))
  changeCellFormats(sheet, cells, before => formatWith(before, property, valueFor(before)), { creates })
  for (const { row, column, value } of texts) {
    sheet.changeCell(row, column, cell => setRunFonts(cell, property, value))
  }
}

function textsWithRuns(
  sheet: Worksheet,
  cells: CellRectangle,
): readonly (CellPosition & { readonly format: CellFormat | undefined })[] {
  const found: (CellPosition & { readonly format: CellFormat | undefined })[] = []
  if (!sheet.workbook.sharedStrings.hasRuns) return found
  sheet.visitExistingByColumn(cells, ({ runs, format }, row, column) => {
    if (runs) found.push({ row, column, format })
  })
  return found
}

function setRunFonts<Value>(cell: Cell, property: FormatProperty<Value>, value: Value): void {
  transformRuns(cell, runs => {
    const changed = runs.map(run => (run.font ? new TextRun(run.text, withProperty(run.font, property, value)) : run))
    return changed.some((run, i) => run.font !== runs[i]!.font) ? changed : undefined
  })
}

/** Returns the font with the changed property, or the same font if the property doesn't belong to fonts. */
function withProperty<Value>(
  font: Readonly<CellFont>,
  property: FormatProperty<Value>,
  value: Value,
): Readonly<CellFont> | undefined {
  const format = new CellFormat({ font })
  property.set(format, value)
  return format.font
}

/**
 * Removes the formats of the cells, rows and columns of the range. On a protected sheet, the properties "locked" and
 * "hidden" are kept.
 */
export function clearFormats(range: Range): void {
  const { sheet } = range
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    const cleared = (before: CellFormat | undefined): CellFormat | undefined =>
      formatAsProtected(sheet, before, undefined)
    visitLines(range, line => replaceLineFormat(sheet, line, cleared(getLineFormat(sheet, line))))
    for (const { cells, creates } of cellParts(range, { creates: hasLineFormats(range) })) {
      changeCellFormats(sheet, cells, cleared, { creates })
    }
  })
}
