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

/** How a column is filled from XML data. */
export class XmlColumnProps extends record({ mapId: int32, xpath: string, denormalized: bool, xmlDataType: int32 }) {}

export class TableColumn extends record({
  /** As it stands in the header cell. Two columns of a table never differ in case only. */
  name: string,
  /** What the totals row shows in place of a function. */
  totalsRowLabel: string,
  totalsRowFunction: enumeration(TotalsRowFunction),
  /** Of the function `custom`, without "=". */
  totalsRowFormula: string,
  /** What new cells of the column look like. */
  dataDxf: differentialFormat,
  /** Fills new cells of the column; without "=". */
  calculatedColumnFormula: string,
  uniqueName: string,
  /** Of the query field that fills the column. */
  queryTableFieldId: int32,
  xmlColumnPr: nested(XmlColumnProps),
}) {}

/** The style of a table, and which parts of it are shown. */
export class TableStyleInfo extends record({
  name: string,
  showColumnStripes: bool.default(false),
  showFirstColumn: bool.default(false),
  showLastColumn: bool.default(false),
  showRowStripes: bool.default(true),
}) {}

/** A formatted table of a sheet. */
export class TablePart extends record({
  /** All of it, with the header row and the totals row. */
  ref: rectangle,
  headerRowCount: int32.default(1),
  totalsRowCount: int32.default(0),
  /** Formulas name the table by it. No two tables of a workbook have the same, in any case. */
  displayName: string,
  autoFilter: nested(AutoFilterModel),
  sortState: nested(SortState),
  /** One for each column of `ref`. */
  columns: list(nested(TableColumn)),
  tableStyleInfo: nested(TableStyleInfo),
  queryTable: nested(QueryTable),
  altText: string,
  altTextSummary: string,
  /** Kept as files have it. */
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

  /** The row that names the columns: without a header row the one above the table, -1 when there is none. */
  get headerRow(): number {
    return (this.ref?.r1 ?? 0) - Number(!this.hasHeaderRow)
  }

  /** What its filter works on: all but the totals row. */
  get filterRange(): CellRectangle | undefined {
    return this.ref && withoutRows(this.ref, 0, Number(this.hasTotalsRow))
  }

  /** The cells between header row and totals row. */
  get dataRange(): CellRectangle | undefined {
    return this.ref && withoutRows(this.ref, Number(this.hasHeaderRow), Number(this.hasTotalsRow))
  }
}

function withoutRows({ c1, r1, c2, r2 }: CellRectangle, above: number, below: number): CellRectangle {
  return new CellRectangle(c1, r1 + above, c2, r2 - below)
}
