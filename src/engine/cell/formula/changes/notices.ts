/**
 * Cells move. With "shift", this is because others in front of them are inserted or deleted. With "move", they overwrite
 * the cells at their new place.
 */
export interface MovementNotice {
  readonly kind: 'shift' | 'move'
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
export type StructureNotice = MovementNotice | SheetNotice | NameNotice | TableNotice
