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
  /** The row stands on one page. */
  CantSplit: bool.default(false),
  /** Columns of the table's grid that stay empty behind the last cell, and in front of the first. */
  GridAfter: int32.default(0),
  GridBefore: int32.default(0),
  Jc: enumeration(Jc, int32).default(Jc.Left),
  /** In mm; null: no space. */
  TableCellSpacing: clearable(double).default(null),
  Height: nested(CTableRowHeight).default(new CTableRowHeight().setDefaults()),
  /** The widths of the empty columns. */
  WAfter: width,
  WBefore: width,
  /** The row is repeated on every page. */
  TableHeader: bool.default(false),
  PrChange: tablePropsChange((): AnyRecord => CTableRowProps).aside,
}) {
  declare PrChange: PropsChange<CTableRowProps> | undefined
}
