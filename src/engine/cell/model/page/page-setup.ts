import { bool, double, enumeration, int32, record } from '../../../common/base/records/records'

export const PageOrientation = { landscape: 1, portrait: 2 } as const
export type PageOrientation = (typeof PageOrientation)[keyof typeof PageOrientation]

const PrintedComments = { asDisplayed: 0, atEnd: 1, none: 2 } as const
type PrintedComments = (typeof PrintedComments)[keyof typeof PrintedComments]

export const PrintedErrors = { blank: 0, dash: 1, displayed: 2, NA: 3 } as const
export type PrintedErrors = (typeof PrintedErrors)[keyof typeof PrintedErrors]

export const PageOrder = { downThenOver: 0, overThenDown: 1 } as const
export type PageOrder = (typeof PageOrder)[keyof typeof PageOrder]

/** Paper size and page layout of a printed sheet. */
export class PageSetup extends record({
  orientation: enumeration(PageOrientation).default(PageOrientation.portrait),
  /** Width of the paper in mm. */
  width: double.default(210),
  /** Height of the paper in mm. */
  height: double.default(297),
  /** Code of the paper size as it was read. Unknown codes are kept for writing the file. */
  paperSize: int32,
  /** Number of pages across if the sheet is fitted to pages. 0 means any number, and undefined means one. */
  fitToWidth: int32,
  /** Number of pages down if the sheet is fitted to pages. 0 means any number, and undefined means one. */
  fitToHeight: int32,
  blackAndWhite: bool.default(false),
  cellComments: enumeration(PrintedComments).default(PrintedComments.none),
  copies: int32.default(1),
  draft: bool.default(false),
  errors: enumeration(PrintedErrors).default(PrintedErrors.displayed),
  /** Number of the first page, from 0 to 2147483646. */
  firstPageNumber: int32,
  pageOrder: enumeration(PageOrder).default(PageOrder.downThenOver),
  /** Scale in percent. */
  scale: int32.default(100),
  useFirstPageNumber: bool.default(false),
  usePrinterDefaults: bool.default(true),
  horizontalDpi: int32,
  verticalDpi: int32,
}) {}
