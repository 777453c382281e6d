import type { CellRectangle } from '../model/cell-rectangle'
import type { StructureNotice } from './changes/notices'

export type { ParsedFormula } from './parsed-formula'

/** The cells that share one array formula or one shared formula. */
export interface FormulaRange {
  readonly range: CellRectangle
  /** Cell for which the text of the formula is written. */
  readonly base: CellRectangle
  /**
   * Cells that the result of an array formula fills if they are free. Undefined if the range of the formula doesn't
   * depend on the size of its result. The result is withdrawn before cells move, so it doesn't prevent the move.
   */
  readonly wantedRange?: CellRectangle
}

/** Owner of a formula, such as a cell, a defined name or a chart series. */
export interface FormulaOwner {
  /** Returns the cell of the formula, for references that depend on it. Undefined if the owner has no position. */
  getCell(): CellRectangle | undefined
  /** Called when something that the formula refers to has changed, so that it must be recalculated. */
  onFormulaDirty(): void
  /**
   * Called when only the formats of cells that the formula refers to have changed. Only owners that show these cells
   * need it.
   */
  onFormatsChanged?(): void
  /** Called when the references in the formula have changed. The owner must record the new text. */
  onFormulaTextChanged(text: string, notice: StructureNotice): void
  /**
   * Called when references have to change. Returns true if the owner updates the formula itself. For a formula that
   * several cells share, it is called only once.
   */
  handleNotice?(notice: StructureNotice): boolean
  /**
   * Whether the references depend on the cell that uses the formula. The formula must then be calculated whenever any
   * cell has changed.
   */
  readsFromUsers?(): boolean
  /** Whether the formula may be a list of references, such as "A1:A3,C1:C3". */
  readonly acceptsReferenceList?: boolean
}
