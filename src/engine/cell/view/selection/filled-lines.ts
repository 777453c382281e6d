/** In which columns and rows of the selection something stands. */
import { NumberFormatCache, NumberFormatKind } from '../../format/numbers/number-format'
import { wholeSheet } from '../../model/cell-rectangle'
import { type CellAccess, CellValueType } from '../../model/cells/cell-access'
import { displayedText } from '../../model/cells/displayed-text'
import { codeOf } from '../../model/cells/typed-value'
import type { Worksheet } from '../../model/worksheet'

/** In their order. */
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

/** Null when nothing is filled; also for a merged cell and for the whole sheet, of which nobody asks it. */
export function filledLinesOfSelection(sheet: Worksheet): LineList | null {
  const lines = new LineCollector()
  visitShownCells(sheet, cell => lines.add(cell))
  return lines.isEmpty ? null : lines.finish()
}

interface NumericLines {
  readonly all: LineList
  /** Those with something else than text. */
  readonly nonText: LineList
}

/** Null when there is no number that could be added up, as in dates and times. */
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
