/** Changes of single cells that are recorded for undo: of the value, the formula or a part of the format. */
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
  // A cell that only shows a part of another cell's result has no contents of its own.
  if (cellSeams.isSpilled(cell)) return new CellValueData(emptyValue)
  const text = cellSeams.getFormulaText(cell, 'stored')
  const { array } = formula
  const isCalculatedAlways = cell.sheet.workbook.dependencyGraph.isCalculatedAlways(formula)
  const isSpilling = array?.wantedRange !== undefined
  return new CellValueData(value, text, isSpilling ? undefined : array?.range, isCalculatedAlways, isSpilling)
}

/**
 * Runs `step` and records how it changes the value or the formula. Formulas that read the cell are calculated again. If
 * the cell didn't exist before, the recorded data has no `from`.
 */
export function recordValueChange(
  cell: Cell,
  step: () => void,
  kind: ChangeKind<CellChangeData> = ZylCH.Cell.ValueChanged,
): void {
  // A cell that only exists for the result of another cell counts as new.
  const isNew = !cell.exists || (cellSeams.isSpilled(cell) && cell.formatId === cell.blankFormatId)
  const before = isNew ? undefined : getValueData(cell)
  const { formula } = cell
  step()
  if (!cell.exists || cellSeams.isSpilled(cell)) return
  const after = getValueData(cell)
  // A cell that has left a shared formula also has to leave it in a redo.
  const hasLeftGroup = formula?.shared !== undefined && cell.formula !== formula
  const isSame = !hasLeftGroup && before?.isEqual(after) === true
  if (!isSame) {
    recordCellChange(cell, kind, new CellChangeData(cell.row, cell.column, before && recorded(before), recorded(after)))
  }
  // A formula that was entered again unchanged has no result yet, so it is calculated too.
  if (!isSame || after.formula !== undefined) markCellDirty(cell)
}

/** Reduces data without a formula to the value, because the history can contain very many of them. */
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

/** Marks the format of the cell as changed. Must be called after every change of the format. */
export function markFormatDirty({ sheet, row, column }: Cell): void {
  sheet.workbook.dependencyGraph.markFormatsDirty(sheet.id, new CellRectangle(column, row))
}

/**
 * Replaces the value and the formula of the cell by a value. A cell without contents of its own stays unchanged if
 * `value` is empty.
 */
export function replaceContent(cell: Cell, value: CellValue): void {
  if (value.type === CellValueType.Empty && (cell.isEmpty() || cellSeams.isSpilled(cell))) return
  if (cell.formula) cellSeams.attachFormula(cell, undefined)
  cell.value = value
}

/** Sets one property of the cell's format and records the change. Returns false if nothing changes. */
export function setFormatPart<Value>(
  cell: Cell,
  property: FormatProperty<Value>,
  value: Value,
  kind: ChangeKind<CellFormatData> = ZylCH.Cell.FormatPartChanged,
): boolean {
  const change = changeFormat(cell, holder => StyleManager.setFormatProperty(holder, property, value))
  if (!change) return false
  const { fieldIndex, from, to } = changedPart(change.before, change.after)
  recordCellChange(cell, kind, new CellFormatData(cell.row, cell.column, fieldIndex, from, to, change.whole))
  return true
}

/** Finds the field in which two formats differ. `fieldIndex` is its index in the fields of `CellFormat`. */
export function changedPart(
  before: CellFormat | undefined,
  after: CellFormat,
): { readonly fieldIndex: number; readonly from: unknown; readonly to: unknown } {
  const fieldIndex = CellFormat.fields.findIndex(({ get }) => get(before ?? DefaultStyles.format) !== get(after))
  const { get } = CellFormat.fields[fieldIndex]!
  return { fieldIndex, from: before && get(before), to: get(after) }
}

/**
 * Replaces the whole format of the cell, or removes it if `newFormat` is undefined. Returns false if nothing changes.
 */
export function replaceFormat(cell: Cell, newFormat: CellFormat | undefined): boolean {
  const { exists, format: before, blankFormatId } = cell
  const format = newFormat && styleCache.internFormat(newFormat)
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
  /** Format that undo restores: null if the cell had none, undefined if the cell didn't exist. */
  readonly whole: CellFormat | null | undefined
}

/**
 * Changes the format of the cell with `step`. Returns undefined if the format stays the same. The caller has to record
 * the change.
 */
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
