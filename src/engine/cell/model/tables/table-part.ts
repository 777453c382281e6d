import { bool, enumeration, int32, list, nested, record, string } from '../../../common/base/records/records'
import { differentialFormat } from '../../format/format-records'
import { CellRectangle } from '../cell-rectangle'
import { AutoFilterModel } from '../filters/auto-filter'
import { SortState } from '../filters/sort-state'
import { QueryTable } from '../query-table'
import { rectangle } from '../rectangle-kinds'

export const TotalsRowFunction = {
  average: 0,
  count: 1,
  countNums: 2,
  custom: 3,
  max: 4,
  min: 5,
  none: 6,
  stdDev: 7,
  sum: 8,
  var: 9,
} as const
export type TotalsRowFunction = (typeof TotalsRowFunction)[keyof typeof TotalsRowFunction]

/** Settings for filling a column from XML data. */
export class XmlColumnProps extends record({ mapId: int32, xpath: string, denormalized: bool, xmlDataType: int32 }) {}

export class TableColumn extends record({
  /** Text of the header cell, unique within the table regardless of case. */
  name: string,
  /** Text that the totals row shows instead of the result of a function. */
  totalsRowLabel: string,
  totalsRowFunction: enumeration(TotalsRowFunction),
  /** Formula for the function `custom`, without "=". */
  totalsRowFormula: string,
  /** Format of new cells in the column. */
  dataDxf: differentialFormat,
  /** Formula that fills new cells of the column, without "=". */
  calculatedColumnFormula: string,
  uniqueName: string,
  /** Id of the query field that fills the column. */
  queryTableFieldId: int32,
  xmlColumnPr: nested(XmlColumnProps),
}) {}

/** Name of a table's style, and the parts of the style that are used. */
export class TableStyleInfo extends record({
  name: string,
  showColumnStripes: bool.default(false),
  showFirstColumn: bool.default(false),
  showLastColumn: bool.default(false),
  showRowStripes: bool.default(true),
}) {}

export class TablePart extends record({
  /** Range of the whole table, including the header row and the totals row. */
  ref: rectangle,
  headerRowCount: int32.default(1),
  totalsRowCount: int32.default(0),
  /** Name of the table in formulas, unique within the workbook regardless of case. */
  displayName: string,
  autoFilter: nested(AutoFilterModel),
  sortState: nested(SortState),
  /** Columns of the table, one for each column of `ref`. */
  columns: list(nested(TableColumn)),
  tableStyleInfo: nested(TableStyleInfo),
  queryTable: nested(QueryTable),
  altText: string,
  altTextSummary: string,
  /** Id from the file, kept only for saving. */
  extraId: int32,
}) {
  get name(): string {
    return this.displayName ?? ''
  }

  get hasHeaderRow(): boolean {
    return this.headerRowCount !== 0
  }

  get hasTotalsRow(): boolean {
    return (this.totalsRowCount ?? 0) !== 0
  }

  /** Row with the names of the columns. Without a header row it is the row above the table, or -1 if there is none. */
  get headerRow(): number {
    return (this.ref?.r1 ?? 0) - Number(!this.hasHeaderRow)
  }

  /** Range of the filter: everything except the totals row. */
  get filterRange(): CellRectangle | undefined {
    return this.ref && withoutRows(this.ref, 0, Number(this.hasTotalsRow))
  }

  /** Cells between the header row and the totals row. */
  get dataRange(): CellRectangle | undefined {
    return this.ref && withoutRows(this.ref, Number(this.hasHeaderRow), Number(this.hasTotalsRow))
  }
}

function withoutRows({ c1, r1, c2, r2 }: CellRectangle, above: number, below: number): CellRectangle {
  return new CellRectangle(c1, r1 + above, c2, r2 - below)
}
