import { bool, part, record, string } from '../../common/base/records/records'
import { cellColor } from '../format/cell-colors'

/** Where the summaries of groups stand, and what is shown of the groups. */
export class OutlineProperties extends record({
  applyStyles: bool,
  showOutlineSymbols: bool.default(true),
  /** The line with the summary follows the group; otherwise it stands in front. */
  summaryBelow: bool.default(true),
  summaryRight: bool.default(true),
}) {}

export class PageSetUpProperties extends record({ autoPageBreaks: bool, fitToPage: bool.default(false) }) {}

/** What a sheet says about itself as a whole. */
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
