import type { ErrorId } from '../../../common/base/constants/error-ids'
import type { SelectionType } from '../../../common/base/constants/selection-type'
import type { CellBorder } from '../../format/cell-border'
import { type CellRectangle, wholeSheet } from '../cell-rectangle'
import type { FormulaEntry } from '../cells/cell-seams'
import { deleteCells } from '../structure/insert-delete'
import type { Worksheet } from '../worksheet'
import { setBorder } from './range-borders'
import { setNumberFormat } from './range-format'
import { type CellFormulaInfo, getCellFormulaInfo, getValueText, setValueText } from './range-values'

/**
 * Cells of a worksheet that views and scripts read and change. More operations are functions in the neighbouring
 * modules, with the range as first parameter.
 */
export class Range {
  readonly sheet: Worksheet
  readonly rectangle: CellRectangle

  /**
   * Creates a range from the part of the rectangle that lies on the sheet. Its corners may be in any order. Throws a
   * RangeError if no cell is left.
   */
  constructor(sheet: Worksheet, rectangle: CellRectangle) {
    const cut = rectangle.normalise().intersection(wholeSheet)
    if (!cut) throw new RangeError('The sheet has no such cells')
    this.sheet = sheet
    this.rectangle = cut
  }

  /** Whether the range consists of cells, whole columns, whole rows or the whole sheet. */
  get kind(): SelectionType {
    return this.rectangle.getType()
  }

  isSingleCell(): boolean {
    return this.rectangle.isOneCell()
  }

  containsRange(other: CellRectangle): boolean {
    return this.rectangle.contains(other)
  }

  /**
   * Returns the merged area around the first cell, or else the first one inside the range. Returns undefined if there
   * is neither.
   */
  getMergedArea(): CellRectangle | undefined {
    const { r1, c1 } = this.rectangle
    return this.sheet.getMergedArea(r1, c1) ?? this.sheet.merges.inside(this.rectangle)[0]?.range
  }

  getValueText(): string {
    return getValueText(this)
  }

  getCellFormulaInfo(): CellFormulaInfo {
    return getCellFormulaInfo(this)
  }

  setValueText(text: string, entry?: FormulaEntry): boolean {
    return setValueText(this, text, entry)
  }

  setNumberFormat(code: string): void {
    setNumberFormat(this, code)
  }

  setBorder(border?: Readonly<CellBorder>): void {
    setBorder(this, border)
  }

  deleteCellsShiftUp(): ErrorId {
    return deleteCells(this.sheet, this.rectangle, 'up')
  }

  deleteCellsShiftLeft(): ErrorId {
    return deleteCells(this.sheet, this.rectangle, 'left')
  }
}
