import { record, string } from '../../common/base/records/records'
import { rectangle } from './rectangle-kinds'

/** Where a link on cells leads: to an address outside, or to cells of the workbook. */
export class SheetHyperlink extends record({
  /** The external address. */
  hyperlink: string,
  /** The target in the workbook: the quoted name of its sheet, "!" and the range; or the range alone. */
  location: string,
  locationSheet: string,
  locationRange: string,
  locationBounds: rectangle,
  /** Shown when the pointer is over the cells. */
  tooltip: string,
}) {
  isValid(): boolean {
    return Boolean(this.hyperlink ?? this.location)
  }
}
