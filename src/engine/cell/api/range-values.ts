/** Reads and writes the contents of all cells of a range in one call. */
import { checkScriptTime, countScriptStep } from '../../common/base/script-limits'
import { filledPart } from '../../common/charts/data/range-grid'
import { type CellRectangle, lastSheetRow } from '../model/cell-rectangle'
import { cellSeams } from '../model/cells/cell-seams'
import { displayedText } from '../model/cells/displayed-text'
import { fillWithValues } from '../model/fill/filled-values'
import { emptyCells } from '../model/range/cell-removal'
import type { Range } from '../model/range/range'
import type { Worksheet } from '../model/worksheet'
import type { HeldCells } from './held-cells'
import { change, readSheet, refuseUnless, reportApiError } from './script-change'
import { putValue, type ScriptValue, asText, valueOfCell } from './script-values'

/** Largest number of cells that are read or written in one call, because such a call can't be interrupted. */
const mostCells = lastSheetRow + 1

function isTooLarge(areas: readonly CellRectangle[]): boolean {
  const isLarge = areas.reduce((sum, { width, height }) => sum + width * height, 0) > mostCells
  if (isLarge) reportApiError('This range has too many cells.')
  return isLarge
}

export type RangeValue = ScriptValue | readonly (readonly ScriptValue[])[]

/**
 * Returns the value of a single cell, or a list of rows for several cells. Whole rows and columns end at the last cell
 * of the sheet that is in use. Returns null if there are too many cells.
 */
export function readValue({ sheet, rectangle }: HeldCells): RangeValue | null {
  if (rectangle.isOneCell()) return readSheet(sheet, () => sheet.visitCell(rectangle.r1, rectangle.c1, valueOfCell))
  const cells = filledPart(sheet, rectangle)
  if (isTooLarge([cells])) return null
  return readSheet(sheet, () => {
    const rows = Array.from({ length: cells.height }, () => Array<ScriptValue>(cells.width).fill(''))
    sheet.visitExistingCells(cells, (cell, row, column) => {
      rows[row - cells.r1]![column - cells.c1] = valueOfCell(cell)
    })
    return rows
  })
}

const isMissing = (value: unknown): boolean => value === undefined || value === null || value === ''

/**
 * Writes one value to all cells, or a list of rows. Returns false if the cells can't be changed, or if there are too
 * many for one value.
 */
export function writeValue({ sheet, areas }: HeldCells, value: unknown): boolean {
  const isList = Array.isArray(value)
  if (!isList && !isMissing(value) && isTooLarge(areas)) return false
  return change(sheet, areas, ['contents'], false, () => {
    for (const area of areas) {
      if (isList) putRows(sheet, area, value)
      else if (isMissing(value)) emptyCells(sheet, area)
      else putEverywhere(sheet, area, value)
    }
    return true
  })
}

/**
 * Returns a function that checks whether a cell is covered by a merged area. Only the first cell of such an area can be
 * seen and edited.
 */
function coveredCells(sheet: Worksheet, area: CellRectangle): (row: number, column: number) => boolean {
  if (sheet.merges.meeting(area).length === 0) return () => false
  return (row, column) => {
    const { r1 = row, c1 = column } = sheet.getMergedArea(row, column) ?? {}
    return r1 !== row || c1 !== column
  }
}

/** Smallest number of cells that get a common value in a single change. */
const manyCells = 1000

/**
 * Whether the area has no formats, formulas and merged cells, so that a value that scripts write is the same in all of
 * its cells.
 */
function isPlain(sheet: Worksheet, area: CellRectangle): boolean {
  if (sheet.merges.meeting(area).length > 0) return false
  for (let column = area.c1; column <= area.c2; column++) if (sheet.getColumnFormat(column)) return false
  for (let row = area.r1; row <= area.r2; row++) {
    countScriptStep()
    if (sheet.getRowFormat(row)) return false
  }
  return !sheet.visitExistingByColumn(area, cell => ((cell.format ?? cell.formula) ? true : undefined))
}

function putEverywhere(sheet: Worksheet, area: CellRectangle, value: unknown): void {
  const { c1, r1, width, height } = area
  if (width * height >= manyCells && isPlain(sheet, area)) {
    refuseUnless(sheet.changeCell(r1, c1, cell => putValue(cell, value)))
    // Formulas, and values with a format such as "50%", are written cell by cell.
    const common = sheet.visitCell(r1, c1, cell => ((cell?.format ?? cell?.formula) ? undefined : cell?.value))
    if (common) {
      fillWithValues(sheet, area, [common])
      cellSeams.contentsChanged(sheet, area)
      return
    }
  }
  const isCovered = coveredCells(sheet, area)
  sheet.visitEveryCell(area, (cell, row, column) => {
    // A formula can already take a second when it is written.
    checkScriptTime()
    if (!isCovered(row, column)) refuseUnless(putValue(cell, value))
  })
}

/** Writes rows of values into an area. Values that don't fit are ignored, and a flat list is one row. */
function putRows(sheet: Worksheet, area: CellRectangle, rows: readonly unknown[]): void {
  const { r1, c1, width, height } = area
  const isCovered = coveredCells(sheet, area)
  const lines = rows.some(Array.isArray) ? rows : [rows]
  lines.slice(0, height).forEach((line, i) => {
    const values: readonly unknown[] = Array.isArray(line) ? line : [line]
    values.slice(0, width).forEach((value, j) => {
      checkScriptTime()
      const [row, column] = [r1 + i, c1 + j]
      if (!isCovered(row, column)) refuseUnless(sheet.changeCell(row, column, cell => putValue(cell, value)))
    })
  })
}

/**
 * Writes one formula or text for all cells together, or for the first cell of a merged area. A number or truth value is
 * written to each cell instead.
 */
export function writeArrayFormula(cells: Range, value: unknown): boolean {
  const { sheet } = cells
  const merged = cells.getMergedArea()
  const target = merged ? sheet.getRangeByIndexes(merged.r1, merged.c1) : cells
  const { rectangle } = target
  if (isTooLarge([rectangle])) return false
  return change(sheet, [rectangle], ['contents'], false, () => {
    if (typeof value === 'number' || typeof value === 'boolean') {
      putEverywhere(sheet, rectangle, value)
      if (typeof value === 'number') target.setNumberFormat('General')
    } else {
      const text = isMissing(value) ? '' : asText(value)
      refuseUnless(target.setValueText(text, { arrayRange: rectangle, isScripted: true }))
    }
    return true
  })
}

/** Returns the formula or text that all cells have in common, or null if they differ. */
export function readArrayFormula(cells: Range): string | null {
  const { sheet, rectangle } = cells
  return readSheet(sheet, () => {
    const { isFormula, formula, valueText, arrayRange } = cells.getCellFormulaInfo()
    if (arrayRange?.contains(rectangle)) return formula
    const common = isFormula ? formula : valueText
    let count = 0
    const differs = sheet.visitExistingCells(rectangle, cell => {
      count++
      const cellFormula = cell.formula ? `=${cellSeams.getFormulaText(cell, 'stored')}` : ''
      return (isFormula ? cellFormula : displayedText(cell)) === common ? undefined : true
    })
    const hasBlanks = count < rectangle.width * rectangle.height
    return differs || (hasBlanks && common !== '') ? null : common
  })
}
