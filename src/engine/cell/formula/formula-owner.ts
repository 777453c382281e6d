import type { CellRectangle } from '../model/cell-rectangle'
import type { StructureNotice } from './changes/notices'

export type { ParsedFormula } from './parsed-formula'

/** The cells that have one array formula or one shared formula. */
export interface FormulaRange {
  readonly range: CellRectangle
  /** The cell that the formula's text is written for. */
  readonly base: CellRectangle
  /**
   * Of an array formula whose range follows the size of its result: the cells that it takes where they are free. It withdraws
   * before cells move, and is no obstacle to them.
   */
  readonly wanted?: CellRectangle
}

/** Whoever holds a formula: a cell, a defined name, a chart's series. */
export interface FormulaOwner {
  /** The formula's cell, for references that depend on it; undefined for an owner without a place. */
  getCell(): CellRectangle | undefined
  /** Something that the formula refers to has changed: it has to be calculated again. */
  onFormulaDirty(): void
  /** Cells that the formula refers to have other formats, and hold what they held. For owners that show the cells. */
  onFormatsChanged?(): void
  /** The formula rewrote its references; the owner records the new text. */
  onFormulaTextChanged(text: string, notice: StructureNotice): void
  /** True when the owner follows the change itself. Formulas that several cells share are asked once for all. */
  handleNotice?(notice: StructureNotice): boolean
  /** What the formula refers to depends on the cell that uses it, so the formula itself does not hear of all changes. */
  readsFromUsers?(): boolean
  /** The formula may be a list of references, such as "A1:A3,C1:C3". */
  readonly acceptsReferenceList?: boolean
}
