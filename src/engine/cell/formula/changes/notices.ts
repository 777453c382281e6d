/**
 * Notice of a movement of cells. "shift" means that cells in front of them are inserted or deleted. "move" means that
 * they overwrite the cells at their new place.
 */
export interface MovementNotice {
  readonly kind: 'shift' | 'move'
}

/** Notice that a sheet is renamed, moved to another position or removed. */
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

/** Notice that a defined name is renamed. */
interface NameNotice {
  readonly kind: 'nameChanged'
  readonly from: NameRecord
  readonly to: NameRecord
}

/** Notice that a table is renamed, or that some of its columns are removed or renamed. */
interface TableNotice {
  readonly kind: 'tableChanged'
  readonly tableName: string
}

/** Notice of a change of the workbook, to which formulas adapt their texts. */
export type StructureNotice = MovementNotice | SheetNotice | NameNotice | TableNotice
