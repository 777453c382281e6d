import type { CellOffset, CellRectangle } from '../../model/cell-rectangle'

/** Cells are inserted in `range`, or deleted from it if the offset is negative. The cells behind it move. */
export interface ShiftNotice {
  readonly kind: 'shift'
  readonly sheetId: string
  readonly range: CellRectangle
  readonly offset: CellOffset
}

/** The cells of `range` move by the offset, possibly to another sheet, and overwrite the cells there. */
export interface MoveNotice {
  readonly kind: 'move'
  readonly sheetId: string
  readonly range: CellRectangle
  readonly offset: CellOffset
  readonly targetSheetId: string
}

/** A sheet is renamed, moved to another position or removed. */
export interface SheetNotice {
  readonly kind: 'sheetRenamed' | 'sheetMoved' | 'sheetRemoved'
  readonly sheetId: string
}

/** The properties of a defined name that matter to formulas. */
export interface NameRecord {
  readonly name: string
  /** The sheet that the name belongs to, or undefined if it belongs to the whole workbook. */
  readonly sheetId: string | undefined
  /** The definition, without "=". */
  readonly reference: string
  readonly isTable: boolean
  readonly isHidden?: boolean
}

/** A defined name is renamed. */
interface NameNotice {
  readonly kind: 'nameChanged'
  readonly from: NameRecord
  readonly to: NameRecord
}

/** Columns of a table are removed or renamed. */
interface TableNotice {
  readonly kind: 'tableChanged'
  readonly tableName: string
}

/** A change of the workbook that formulas adapt their texts to. */
export type StructureNotice = ShiftNotice | MoveNotice | SheetNotice | NameNotice | TableNotice
