/** Formats of a range: of its cells and, if it consists of whole rows or columns, of the new cells there. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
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
 * the current format. For cells the position is that of the first cell of their area in `areas`. For the runs of a
 * text, the format has only the font of the run.
 */
export function changeFormats<Value>(
  range: Range,
  property: FormatProperty<Value>,
  valueFor: (position: Partial<CellPosition>, before: CellFormat | undefined) => Value,
  areas: readonly CellRectangle[] = [range.rectangle],
): void {
  const { sheet } = range
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    // Cells come before rows and columns, because new cells start with the old formats of their row and column.
    for (const { cells, creates } of cellParts(range, { creates: true })) {
      for (const area of areas) {
        const part = cells.intersection(area)
        const position = { row: area.r1, column: area.c1 }
        if (part) changePart(sheet, part, property, before => valueFor(position, before), creates)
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
  changeCellFormats(sheet, cells, before => formatWith(before, property, valueFor(before)), { creates })
  for (const { row, column } of textsWithRuns(sheet, cells)) {
    sheet.changeCell(row, column, cell => changeRunFonts(cell, property, valueFor))
  }
}

function textsWithRuns(sheet: Worksheet, cells: CellRectangle): readonly CellPosition[] {
  const found: CellPosition[] = []
  if (!sheet.workbook.sharedStrings.hasRuns) return found
  sheet.visitExistingByColumn(cells, ({ runs }, row, column) => {
    if (runs) found.push({ row, column })
  })
  return found
}

/** Changes the property in each run as in a cell with the run's font. Does nothing if it doesn't belong to fonts. */
function changeRunFonts<Value>(
  cell: Cell,
  property: FormatProperty<Value>,
  valueFor: (before: CellFormat) => Value,
): void {
  transformRuns(cell, runs => {
    const changed = runs.map(run => {
      if (!run.font) return run
      const format = new CellFormat({ font: run.font })
      property.set(format, valueFor(format))
      return new TextRun(run.text, format.font)
    })
    return changed.some((run, i) => run.font !== runs[i]!.font) ? changed : undefined
  })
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
