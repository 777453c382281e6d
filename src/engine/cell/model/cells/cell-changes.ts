/** Changes of single cells as the history records them: a value, or a part of the format. */
import { CellFormat } from '../../format/cell-format'
import { DefaultStyles, styleCache } from '../../format/style-cache'
import { type FormatHolder, type FormatProperty, StyleManager } from '../../format/style-manager'
import { CellRectangle } from '../cell-rectangle'
import { type ChangeData, type ChangeKind, ZylCH } from '../history/change-kinds'
import { CellChangeData, CellFormatData, wholeFormat } from '../history/undo-data'
import type { Cell } from './cell'
import { CellValueType } from './cell-access'
import { cellSeams } from './cell-seams'
import { type CellValue, CellValueData, emptyValue } from './cell-value'

export function getValueData(cell: Cell): CellValueData {
  const { value, formula } = cell
  if (!formula) return new CellValueData(value)
  // The result of another cell's formula is no content of this one.
  if (cellSeams.isSpilled(cell)) return new CellValueData(emptyValue)
  const text = cellSeams.getFormulaText(cell, 'stored')
  const { array } = formula
  const isCalculatedAlways = cell.sheet.workbook.dependencyGraph.isCalculatedAlways(formula)
  const isSpilling = array?.wanted !== undefined
  return new CellValueData(value, text, isSpilling ? undefined : array?.range, isCalculatedAlways, isSpilling)
}

/**
 * Records what `step` changes in the value or the formula; formulas that read the cell are calculated again. Data of a change
 * that brought the cell into being have no `from`.
 */
export function recordValueChange(
  cell: Cell,
  step: () => void,
  kind: ChangeKind<CellChangeData> = ZylCH.Cell.ValueChanged,
): void {
  // A cell that is only there for the result of another one comes into being now.
  const isNew = !cell.exists || (cellSeams.isSpilled(cell) && cell.formatId === cell.blankFormatId)
  const before = isNew ? undefined : getValueData(cell)
  const { formula } = cell
  step()
  if (!cell.exists || cellSeams.isSpilled(cell)) return
  const after = getValueData(cell)
  // A cell that has left the others with its formula has to do so in a redo too.
  const hasLeftGroup = formula?.shared !== undefined && cell.formula !== formula
  const isSame = !hasLeftGroup && before?.isEqual(after) === true
  if (!isSame) {
    recordCellChange(cell, kind, new CellChangeData(cell.row, cell.column, before && recorded(before), recorded(after)))
  }
  // The same formula has been put in anew, and has no result yet.
  if (!isSame || after.formula !== undefined) markCellDirty(cell)
}

/** Most cells have no formula, and there can be very many changes: these hold the value alone. */
function recorded(data: CellValueData): CellValueData | CellValue {
  return data.formula === undefined ? data.value : data
}

export function recordCellChange<Data extends ChangeData>(
  { sheet, row, column }: Cell,
  kind: ChangeKind<Data>,
  data: NoInfer<Data>,
): void {
  sheet.workbook.history.addChange(kind, sheet.id, new CellRectangle(column, row), data)
}

export function markCellDirty({ sheet, row, column }: Cell): void {
  sheet.workbook.dependencyGraph.markCellDirty(sheet.id, row, column)
}

/** The cell has another format. */
export function markFormatDirty({ sheet, row, column }: Cell): void {
  sheet.workbook.dependencyGraph.markFormatsDirty(sheet.id, new CellRectangle(column, row))
}

/** Puts a value in place of value and formula. A cell that is empty already, or is not there, stays so. */
export function replaceContent(cell: Cell, value: CellValue): void {
  if (value.type === CellValueType.Empty && (cell.isEmpty() || cellSeams.isSpilled(cell))) return
  if (cell.formula) cellSeams.attachFormula(cell, undefined)
  cell.value = value
}

/** Sets something in the format of the cell. False when that changes nothing. */
export function setFormatPart<Value>(
  cell: Cell,
  property: FormatProperty<Value>,
  value: Value,
  kind: ChangeKind<CellFormatData> = ZylCH.Cell.FormatPartChanged,
): boolean {
  const change = changeFormat(cell, holder => StyleManager.setFormatProperty(holder, property, value))
  if (!change) return false
  const { place, from, to } = changedPart(change.before, change.after)
  recordCellChange(cell, kind, new CellFormatData(cell.row, cell.column, place, from, to, change.whole))
  return true
}

/** Which field of a format has another value, by its place in `CellFormat`. */
export function changedPart(
  before: CellFormat | undefined,
  after: CellFormat,
): { readonly place: number; readonly from: unknown; readonly to: unknown } {
  const place = CellFormat.fields.findIndex(({ get }) => get(before ?? DefaultStyles.format) !== get(after))
  const { get } = CellFormat.fields[place]!
  return { place, from: before && get(before), to: get(after) }
}

/** Gives the cell all of another format, or none of its own. False when that changes nothing. */
export function replaceFormat(cell: Cell, given: CellFormat | undefined): boolean {
  const { exists, format: before, blankFormatId } = cell
  const format = given && styleCache.internFormat(given)
  const isNeeded = format !== undefined || !cell.isEmpty() || blankFormatId !== 0
  if (exists ? format === before && isNeeded : (format?.id ?? 0) === blankFormatId) return false
  cell.format = format
  markFormatDirty(cell)
  if (!isNeeded) cell.remove()
  const whole = exists ? (before ?? null) : undefined
  const data = new CellFormatData(cell.row, cell.column, wholeFormat, before, format, whole)
  recordCellChange(cell, ZylCH.Cell.FormatPartChanged, data)
  return true
}

interface FormatChange {
  readonly before: CellFormat | undefined
  readonly after: CellFormat
  /** What undo puts back: null for no format, undefined for no cell. */
  readonly whole: CellFormat | null | undefined
}

/** Undefined, and the cell stays as it is, when it looks the same after `step`. The caller records the change. */
export function changeFormat(cell: Cell, step: (holder: FormatHolder) => void): FormatChange | undefined {
  const { exists, format: before } = cell
  const holder: FormatHolder = { format: before }
  step(holder)
  const after = holder.format
  if (after === undefined || after === (before ?? DefaultStyles.format)) return undefined
  cell.format = after
  markFormatDirty(cell)
  return { before, after, whole: exists ? (before ?? null) : undefined }
}
