import {
  bool,
  clearable,
  double,
  enumeration,
  int32,
  nested,
  record,
  type AnyRecord,
} from '../../../common/base/records/records'
import { Jc } from './paragraph-props'
import { tablePropsChange, type PropsChange } from './review-info'
import { CTableMeasure, CTableRowHeight } from './shading-border-measure'

const width = nested(CTableMeasure).default(new CTableMeasure().setDefaults())

/** The formatting of a table row. */
export class CTableRowProps extends record({
  /** Whether the row must not be split between pages. */
  CantSplit: bool.default(false),
  /** Number of columns of the table's grid that stay empty after the last cell. */
  GridAfter: int32.default(0),
  /** Number of columns of the table's grid that stay empty before the first cell. */
  GridBefore: int32.default(0),
  Jc: enumeration(Jc, int32).default(Jc.Left),
  /** Space between the cells, in mm, or null for none. */
  TableCellSpacing: clearable(double).default(null),
  Height: nested(CTableRowHeight).default(new CTableRowHeight().setDefaults()),
  /** Width of the empty columns after the last cell. */
  WAfter: width,
  /** Width of the empty columns before the first cell. */
  WBefore: width,
  /** Whether the row is repeated at the top of each of the table's pages. */
  TableHeader: bool.default(false),
  PrChange: tablePropsChange((): AnyRecord => CTableRowProps).aside,
}) {
  declare PrChange: PropsChange<CTableRowProps> | undefined
}
