import { bool, part, record, string } from '../../common/base/records/records'
import { cellColor } from '../format/cell-colors'

/** Settings for grouped rows and columns: the position of summaries, and how groups are shown. */
export class OutlineProperties extends record({
  applyStyles: bool,
  showOutlineSymbols: bool.default(true),
  /** Whether the summary row is below its group instead of above it. */
  summaryBelow: bool.default(true),
  /** Whether the summary column is on the right of its group instead of on the left. */
  summaryRight: bool.default(true),
}) {}

export class PageSetUpProperties extends record({ autoPageBreaks: bool, fitToPage: bool.default(false) }) {}

/** General properties of a sheet. */
export class SheetProperties extends record({
  codeName: string,
  enableFormatConditionsCalculation: bool,
  filterMode: bool,
  published: bool,
  syncHorizontal: bool,
  syncRef: string,
  syncVertical: bool,
  transitionEntry: bool,
  transitionEvaluation: bool,
  tabColor: cellColor,
  pageSetUpPr: part(PageSetUpProperties),
  outlinePr: part(OutlineProperties),
}) {}
