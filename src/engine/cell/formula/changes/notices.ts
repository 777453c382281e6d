import type { CellOffset, CellRectangle } from '../../model/cell-rectangle'

/** Cells are inserted in `range`, or deleted from it with a negative offset, and what lies behind it moves. */
export interface ShiftNotice {
  readonly kind: 'shift'
  readonly sheetId: string
  readonly range: CellRectangle
  readonly offset: CellOffset
}

/** The cells of `range` move by the offset, perhaps to another sheet, and overwrite those that stand there. */
export interface MoveNotice {
  readonly kind: 'move'
  readonly sheetId: string
  readonly range: CellRectangle
  readonly offset: CellOffset
  readonly targetSheetId: string
}

/** The sheet has another name or another place among the sheets, or it goes away. */
export interface SheetNotice {
  readonly kind: 'sheetRenamed' | 'sheetMoved' | 'sheetRemoved'
  readonly sheetId: string
}

/** A defined name as formulas know it. */
export interface NameRecord {
  readonly name: string
  /** The sheet that the name belongs to; undefined for the whole workbook. */
  readonly sheetId: string | undefined
  /** The definition, without "=". */
  readonly reference: string
  readonly isTable: boolean
  readonly isHidden?: boolean
}

/** A defined name got another name. */
interface NameNotice {
  readonly kind: 'nameChanged'
  readonly from: NameRecord
  readonly to: NameRecord
}

/** Columns of a table were removed or got other names. */
interface TableNotice {
  readonly kind: 'tableChanged'
  readonly tableName: string
}

/** A change of the workbook that formulas follow: their texts change with it. */
export type StructureNotice = ShiftNotice | MoveNotice | SheetNotice | NameNotice | TableNotice
