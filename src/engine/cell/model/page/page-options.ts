import { bool, double, part, record } from '../../../common/base/records/records'
import { PageSetup } from './page-setup'

/** Page margins in mm. */
export class PageMargins extends record({
  left: double.default(17.78),
  right: double.default(17.78),
  top: double.default(19.05),
  bottom: double.default(19.05),
  header: double.default(7.62),
  footer: double.default(7.62),
}) {}

/** Print settings of a sheet. */
export class PageOptions extends record({
  pageMargins: part(PageMargins),
  pageSetup: part(PageSetup),
  gridLines: bool.default(false),
  gridLinesSet: bool.default(true),
  headings: bool.default(false),
  horizontalCentered: bool.default(false),
  verticalCentered: bool.default(false),
}) {}

/** Print settings of a new sheet. */
export const defaultPageOptions: Readonly<PageOptions> = new PageOptions().setDefaults().share()
