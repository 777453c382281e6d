import { bool, enumeration, record } from '../../../common/base/records/records'

const UpdateLinks = { always: 0, never: 1, userSet: 2 } as const

/** What a workbook says about itself as a whole. Kept as files have it. */
export class WorkbookProperties extends record({
  filterPrivacy: bool,
  hidePivotFieldList: bool,
  showPivotChartFilter: bool,
  updateLinks: enumeration(UpdateLinks),
}) {}
