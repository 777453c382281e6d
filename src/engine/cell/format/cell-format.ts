import { bool, int32, nested, string } from '../../common/base/records/records'
import { CellAlignment } from './cell-alignment'
import { CellBorder } from './cell-border'
import { CellFill } from './cell-fill'
import { CellFont } from './cell-font'
import { joinKeys, styleRecord } from './style-record'

/** Code of a number format, such as "0.00". `NumberFormatCache` has the parsed format. */
export class CellNumberFormat extends styleRecord({ code: string }) {}

/**
 * Format of a cell, a row or a column. Unset parts are those of `DefaultStyles`. Conditional formats, sorting and table
 * styles use it as a differential format, in which unset parts change nothing. The fields are in the order of the
 * property ids.
 */
export class CellFormat extends styleRecord({
  border: nested(CellBorder),
  fill: nested(CellFill),
  font: nested(CellFont),
  num: nested(CellNumberFormat),
  align: nested(CellAlignment),
  /** Whether the text was typed with a leading apostrophe. It then stays a text. */
  quotePrefix: bool,
  pivotButton: bool,
  /** `xfId` of the named cell style that the format is based on. */
  xfId: int32,
  applyProtection: bool,
  locked: bool,
  hidden: bool,
}) {
  /** Returns a key that consists of the parts' numbers in `StyleCache`. The parts must already be there. */
  override getKey(): string {
    const { border, fill, font, num, align } = this
    const parts = [border, fill, font, num, align].map(part => part?.id)
    const others = [this.quotePrefix, this.pivotButton, this.xfId, this.applyProtection, this.locked, this.hidden]
    return `${joinKeys([...parts, ...others])}|`
  }
}
