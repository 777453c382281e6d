import { bool, enumeration, record } from '../../../common/base/records/records'

const UpdateLinks = { always: 0, never: 1, userSet: 2 } as const

/** General properties of a workbook, kept as files store them. */
export class WorkbookProperties extends record({
  filterPrivacy: bool,
  hidePivotFieldList: bool,
  showPivotChartFilter: bool,
  updateLinks: enumeration(UpdateLinks),
}) {}
