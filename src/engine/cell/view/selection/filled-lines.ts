/** Finds the columns and rows of the selection that show something. */
import { NumberFormatCache, NumberFormatKind } from '../../format/numbers/number-format'
import { wholeSheet } from '../../model/cell-rectangle'
import { type CellAccess, CellValueType } from '../../model/cells/cell-access'
import { displayedText } from '../../model/cells/displayed-text'
import { codeOf } from '../../model/cells/typed-value'
import type { Worksheet } from '../../model/worksheet'

/** Indexes of columns and rows in ascending order. */
export interface LineList {
  readonly columns: readonly number[]
  readonly rows: readonly number[]
}

class LineCollector {
  private readonly columns = new Set<number>()
  private readonly rows = new Set<number>()

  add({ row, column }: CellAccess): void {
    this.columns.add(column)
    this.rows.add(row)
  }

  get isEmpty(): boolean {
    return this.rows.size === 0
  }

  finish(): LineList {
    const sorted = (lines: Set<number>) => [...lines].sort((one, other) => one - other)
    return { columns: sorted(this.columns), rows: sorted(this.rows) }
  }
}

/**
 * Returns the columns and rows of the active range that show something. Null if none does, and also for a merged cell
 * or the whole sheet.
 */
export function filledLinesOfSelection(sheet: Worksheet): LineList | null {
  const lines = new LineCollector()
  visitShownCells(sheet, cell => lines.add(cell))
  return lines.isEmpty ? null : lines.finish()
}

interface NumericLines {
  readonly all: LineList
  /** Columns and rows that contain something other than text. */
  readonly nonText: LineList
}

/**
 * Returns the filled columns and rows of the active range. Null if the range is a single cell or the whole sheet, or if
 * it contains only texts, dates, times and numbers in text format.
 */
export function numericLinesOfSelection(sheet: Worksheet): NumericLines | null {
  if (sheet.selection.activeRange.isOneCell()) return null
  const all = new LineCollector()
  const nonText = new LineCollector()
  let hasNumber = false
  visitShownCells(sheet, cell => {
    all.add(cell)
    if (cell.valueType !== CellValueType.String) nonText.add(cell)
    hasNumber ||= isCountable(cell)
  })
  return hasNumber ? { all: all.finish(), nonText: nonText.finish() } : null
}

const { Date, Time, Text, None } = NumberFormatKind
const kindsWithoutNumber: readonly NumberFormatKind[] = [Date, Time, Text, None]

function isCountable(cell: CellAccess): boolean {
  if (cell.valueType === CellValueType.Empty || cell.valueType === CellValueType.String) return false
  return !kindsWithoutNumber.includes(NumberFormatCache.get(codeOf(cell.format)).kind)
}

function visitShownCells(sheet: Worksheet, visit: (cell: CellAccess) => void): void {
  const { activeRange } = sheet.selection
  const { r1, c1 } = activeRange
  if (sheet.getMergedArea(r1, c1)?.isEqual(activeRange) || activeRange.isEqual(wholeSheet)) return
  sheet.visitExistingByColumn(activeRange, cell => {
    if (cell.valueType !== CellValueType.Empty && displayedText(cell) !== '') visit(cell)
  })
}
