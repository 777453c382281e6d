/** Describes what happened on a sheet, for the app to read out. */
import { CellRectangle, wholeSheet } from '../../model/cell-rectangle'
import { displayedText } from '../../model/cells/displayed-text'
import { workbookSeams } from '../../model/book/workbook-seams'
import type { Worksheet } from '../../model/worksheet'
import { editedCellOf } from '../book/edited-cell'

export const ActionKind = { Sheet: 0, Key: 1, Selection: 2 } as const
export type ActionKind = (typeof ActionKind)[keyof typeof ActionKind]

interface SheetSummary {
  /** Name of the sheet. */
  readonly name: string
  /** Address of the cell in the last used row and column. */
  readonly lastCell: string
  readonly filledCells: number
  readonly drawings: number
}

interface CellDescription {
  readonly address: string
  /** The text that the cell shows. */
  readonly text: string
}

interface RangeDescription {
  readonly range: string
  readonly cells: number
}

/** Codes of the keys that move the active cell: End, Home, arrows, Tab and Enter. */
const readKeys: ReadonlySet<number> = new Set([35, 36, 37, 38, 39, 40, 9, 13])

/** Returns a description of an action, or null for a key that doesn't move the active cell. */
export function describeViewAction(
  sheet: Worksheet,
  { kind, keyCode = 0 }: { readonly kind: ActionKind; readonly keyCode?: number },
): { readonly kind: typeof ActionKind.Sheet; readonly data: SheetSummary } | CellDescription | RangeDescription | null {
  if (kind === ActionKind.Sheet) return { kind, data: summaryOf(sheet) }
  if (kind === ActionKind.Selection) {
    const { activeRange } = sheet.selection
    return { range: activeRange.toA1(), cells: activeRange.width * activeRange.height }
  }
  return kind === ActionKind.Key && readKeys.has(keyCode) ? describeActiveCell(sheet) : null
}

export function describeActiveCell(sheet: Worksheet): CellDescription {
  const { row, column } = editedCellOf(sheet)
  const text = sheet.visitCell(row, column, cell => (cell ? displayedText(cell) : ''))
  return { address: new CellRectangle(column, row).toA1(), text }
}

function summaryOf(sheet: Worksheet): SheetSummary {
  let filledCells = 0
  sheet.visitExistingByColumn(wholeSheet, cell => {
    if (!cell.isEmpty()) filledCells++
  })
  const lastCell = new CellRectangle(Math.max(sheet.cellColumnCount - 1, 0), Math.max(sheet.cellRowCount - 1, 0))
  const drawings = workbookSeams.getDrawings(sheet.workbook).filter(({ sheetId }) => sheetId === sheet.id).length
  return { name: sheet.name, lastCell: lastCell.toA1(), filledCells, drawings }
}
