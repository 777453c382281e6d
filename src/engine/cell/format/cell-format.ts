import { bool, int32, nested, string } from '../../common/base/records/records'
import { CellAlignment } from './cell-alignment'
import { CellBorder } from './cell-border'
import { CellFill } from './cell-fill'
import { CellFont } from './cell-font'
import { joinKeys, styleRecord } from './style-record'

/** The code of a number format; `NumberFormatCache` has the format itself. */
export class CellNumberFormat extends styleRecord({ code: string }) {}

/**
 * What a cell, a row or a column looks like; what is not set is that of `DefaultStyles`. Conditional formats, sorting and
 * table styles hold one as a differential format: what is not set there stays as it was. The rows stand in the order of
 * the property ids.
 */
export class CellFormat extends styleRecord({
  border: nested(CellBorder),
  fill: nested(CellFill),
  font: nested(CellFont),
  num: nested(CellNumberFormat),
  align: nested(CellAlignment),
  /** The text was typed with an apostrophe in front, and stays a text. */
  quotePrefix: bool,
  pivotButton: bool,
  /** The `xfId` of the named cell style that the format is based on. */
  xfId: int32,
  applyProtection: bool,
  locked: bool,
  hidden: bool,
}) {
  /** For formats whose parts stand in `StyleCache`: it uses their numbers. */
  override getKey(): string {
    const { border, fill, font, num, align } = this
    const parts = [border, fill, font, num, align].map(part => part?.id)
    const others = [this.quotePrefix, this.pivotButton, this.xfId, this.applyProtection, this.locked, this.hidden]
    return `${joinKeys([...parts, ...others])}|`
  }
}
