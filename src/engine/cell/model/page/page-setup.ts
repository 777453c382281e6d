import { bool, double, enumeration, int32, record } from '../../../common/base/records/records'

export const PageOrientation = { landscape: 1, portrait: 2 } as const
export type PageOrientation = (typeof PageOrientation)[keyof typeof PageOrientation]

const PrintedComments = { asDisplayed: 0, atEnd: 1, none: 2 } as const
type PrintedComments = (typeof PrintedComments)[keyof typeof PrintedComments]

export const PrintedErrors = { blank: 0, dash: 1, displayed: 2, NA: 3 } as const
export type PrintedErrors = (typeof PrintedErrors)[keyof typeof PrintedErrors]

export const PageOrder = { downThenOver: 0, overThenDown: 1 } as const
export type PageOrder = (typeof PageOrder)[keyof typeof PageOrder]

/** The paper of a printed sheet, and how the sheet is laid out on it. */
export class PageSetup extends record({
  orientation: enumeration(PageOrientation).default(PageOrientation.portrait),
  /** Of the paper, in millimetres. */
  width: double.default(210),
  height: double.default(297),
  /** The paper's code as it was read; one that is unknown keeps it, and so comes back to the file. */
  paperSize: int32,
  /** How many pages across, and down, where the sheet is fitted to pages; 0 for as many as it takes. Missing: one. */
  fitToWidth: int32,
  fitToHeight: int32,
  blackAndWhite: bool.default(false),
  cellComments: enumeration(PrintedComments).default(PrintedComments.none),
  copies: int32.default(1),
  draft: bool.default(false),
  errors: enumeration(PrintedErrors).default(PrintedErrors.displayed),
  /** From 0 to 2147483646. */
  firstPageNumber: int32,
  pageOrder: enumeration(PageOrder).default(PageOrder.downThenOver),
  /** In percent. */
  scale: int32.default(100),
  useFirstPageNumber: bool.default(false),
  usePrinterDefaults: bool.default(true),
  horizontalDpi: int32,
  verticalDpi: int32,
}) {}
