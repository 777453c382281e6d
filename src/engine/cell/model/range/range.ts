import type { SelectionType } from '../../../common/base/constants/selection-type'
import { CellRectangle } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'

/** Cells of a worksheet, through which views and scripts read and change them. */
export class Range {
  readonly sheet: Worksheet
  readonly rectangle: CellRectangle

  constructor(sheet: Worksheet, rectangle: CellRectangle) {
    this.sheet = sheet
    this.rectangle = rectangle
  }

  /** Cells, whole columns, whole rows or the whole sheet. */
  get kind(): SelectionType {
    return this.rectangle.getType()
  }

  isSingleCell(): boolean {
    return this.rectangle.isOneCell()
  }

  containsRange(other: CellRectangle): boolean {
    return this.rectangle.contains(other)
  }
}
