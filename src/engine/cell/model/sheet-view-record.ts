import { bool, double, enumeration, int32, nested, record, string } from '../../common/base/records/records'
import { rectangle } from './rectangle-kinds'

export const SheetViewKind = { normal: 0, pageBreakPreview: 1, pageLayout: 2 } as const
export type SheetViewKind = (typeof SheetViewKind)[keyof typeof SheetViewKind]

export const PanePlace = { bottomLeft: 0, bottomRight: 1, topLeft: 2, topRight: 3 } as const
export type PanePlace = (typeof PanePlace)[keyof typeof PanePlace]

/** Rows and columns that stay in place while the others scroll. */
export class FrozenPane extends record({
  activePane: enumeration(PanePlace),
  state: string,
  /** First visible cell of the area that scrolls. */
  topLeftCell: rectangle,
  /** Number of frozen columns. */
  xSplit: double.default(0),
  /** Number of frozen rows. */
  ySplit: double.default(0),
}) {}

/** Display settings of a sheet. A sheet can have several of these records, but only the first one is used. */
export class SheetViewRecord extends record({
  showGridLines: bool.default(true),
  /** Whether column letters and row numbers are shown. */
  showRowColHeaders: bool.default(true),
  showZeros: bool.default(true),
  rightToLeft: bool.default(false),
  zoomScale: int32,
  pane: nested(FrozenPane),
  topLeftCell: rectangle,
  view: enumeration(SheetViewKind),
  /** Has no effect, but is kept for files. */
  viewFlag: bool,
}) {}
