import type { CellOffset, CellRectangle } from '../model/cell-rectangle'
import type { Worksheet } from '../model/worksheet'
import type { ParsedFormula } from './formula-owner'

/** Something that a formula refers to has a new value. */
export interface RecalculationNotice {
  readonly kind: 'recalculation'
  /** The part of the formula's area that changed; undefined when it is not known, or everything. */
  readonly changed?: CellRectangle
}

/** Cells are inserted or deleted in `range`, and what lies behind it moves by the offset. */
export interface ShiftNotice {
  readonly kind: 'shift'
  readonly sheetId: string
  readonly range: CellRectangle
  readonly offset: CellOffset
  /** Shared formulas whose group the notice has already split. */
  readonly splitGroups: Set<ParsedFormula>
}

/** The cells of `range` move by the offset, perhaps to another sheet. */
export interface MoveNotice {
  readonly kind: 'move'
  readonly sheetId: string
  readonly range: CellRectangle
  readonly offset: CellOffset
  readonly targetSheetId: string
  readonly splitGroups: Set<ParsedFormula>
}

/** Cells that move are about to take the place of those in `range`. */
export interface OverwriteNotice {
  readonly kind: 'overwrite'
  readonly sheetId: string
  readonly range: CellRectangle
  readonly splitGroups: Set<ParsedFormula>
}

/** The sheet has another name or another place among the sheets. */
export interface SheetChangeNotice {
  readonly kind: 'sheetRenamed' | 'sheetMoved'
  readonly sheetId: string
}

export interface SheetRemovalNotice {
  readonly kind: 'sheetRemoval'
  readonly sheetId: string
  readonly tableNames: readonly string[]
  /** Formulas whose references changed; those that change add themselves. */
  readonly changedFormulas: Set<ParsedFormula>
}

/** References that name their sheet are bound anew, all to `sheet` when it is given. */
export interface RebindNotice {
  readonly kind: 'rebind'
  readonly sheet?: Worksheet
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

/** A defined name got another name or definition; without `to` it was removed. */
export interface NameChangeNotice {
  readonly kind: 'nameChange'
  readonly from: NameRecord
  readonly to?: NameRecord
}

export interface TableColumnsRemovedNotice {
  readonly kind: 'tableColumnsRemoved'
  readonly tableName: string
  readonly columnNames: ReadonlySet<string>
}

export interface TableColumnsRenamedNotice {
  readonly kind: 'tableColumnsRenamed'
  readonly tableName: string
}

/** A change of the workbook's structure that formulas follow. */
export type StructureNotice =
  | ShiftNotice
  | MoveNotice
  | OverwriteNotice
  | SheetChangeNotice
  | SheetRemovalNotice
  | RebindNotice
  | NameChangeNotice
  | TableColumnsRemovedNotice
  | TableColumnsRenamedNotice

/** What the dependency graph tells the formulas that listen to it. */
export type FormulaNotice = RecalculationNotice | StructureNotice
