import { AutoFilterModel } from '../../../cell/model/filters/auto-filter'
import { ColorFilter } from '../../../cell/model/filters/color-filter'
import { CustomFilter, CustomFilters } from '../../../cell/model/filters/custom-filter'
import { DateGroupItem } from '../../../cell/model/filters/date-group'
import { DynamicFilter } from '../../../cell/model/filters/dynamic-filter'
import { FilterColumn } from '../../../cell/model/filters/filter-column'
import { SortBy, SortCondition, SortState } from '../../../cell/model/filters/sort-state'
import { TopFilter } from '../../../cell/model/filters/top-filter'
import { ValueFilter } from '../../../cell/model/filters/value-filter'
import { QueryTable, QueryTableField, QueryTableRefresh } from '../../../cell/model/query-table'
import { rectangle, rectangleText } from '../../../cell/model/rectangle-kinds'
import { TableColumn, TablePart, TableStyleInfo, XmlColumnProps } from '../../../cell/model/tables/table-part'
import { withCurrentColumnFormulas } from '../../../cell/model/tables/column-formulas'
import { withCurrentTotals } from '../../../cell/model/tables/table-totals'
import type { Worksheet } from '../../../cell/model/worksheet'
import { propertyList, recordList, recordsOf, repeated, type Form } from '../../base/records/forms'
import {
  bool,
  byte,
  converted,
  enumeration,
  int32,
  type Kind,
  list,
  nested,
  record,
  string,
  uint32,
} from '../../base/records/records'
import type { DifferentialFormats } from './differential-formats'
import { sheetRecords } from './record-kinds'
import { copiesShownRowsOnly, type XlsySaveContext } from './save-context'
import {
  altTextNumbers,
  autoFilterNumbers,
  colorFilterNumbers,
  customFilterNumbers,
  customFiltersNumbers,
  dateGroupItemNumbers,
  dynamicFilterNumbers,
  filterColumnNumbers,
  filtersNumbers,
  filterValueNumbers,
  listEntry,
  SheetRecord,
  sortConditionNumbers,
  sortStateNumbers,
  tableColumnNumbers,
  tablePartNumbers,
  tableStyleInfoNumbers,
  topFilterNumbers,
  xmlColumnNumbers,
  queryTableFieldNumbers,
  queryTableNumbers,
  queryTableRefreshNumbers,
} from './record-numbers'
import { numbered, copyFields } from '../stored-fields'
import { formulaIn } from './stored-formulas'

/** Records of tables, filters and sort settings. They refer to differential formats by index. */

// Filters

class FilterValue extends record({ val: string }) {}

/** Values that a filter shows. Dates are stored as separate calendar fields. */
class StoredValues extends record({ values: list(string), dates: list(nested(DateGroupItem)), blank: bool }) {}

const filterValue = converted(
  recordList(FilterValue, filterValueNumbers),
  (val: string) => new FilterValue({ val }),
  ({ val }) => val,
)
const valueFilter = converted(
  recordList(
    StoredValues,
    numbered(filtersNumbers, {
      values: repeated(filterValue),
      dates: repeated(propertyList(DateGroupItem, dateGroupItemNumbers)),
    }),
  ),
  ({ values, dates, blank }: ValueFilter) =>
    new StoredValues({ values, dates: dates?.flatMap(range => DateGroupItem.fromRange(range) ?? []), blank }),
  ({ values, dates, blank }) => new ValueFilter({ values, dates: dates?.flatMap(item => item.toRange() ?? []), blank }),
)
const customFilters = recordList(
  CustomFilters,
  numbered(customFiltersNumbers, { customFilters: repeated(recordList(CustomFilter, customFilterNumbers)) }),
)

/** A filtered column as files store it. Older files have `hiddenButton` instead of `showButton`. */
class StoredFilterColumn extends record({ ...FilterColumn.rows, hiddenButton: bool }) {}

/** File formats of records that refer to differential formats. */
interface FilterForms {
  readonly autoFilter: Form<AutoFilterModel>
  readonly filterColumn: Kind<FilterColumn>
  readonly sortState: Form<SortState>
  readonly sortCondition: Form<SortCondition>
}

/** Returns the forms of filters and sort settings. `dxfs` is the list of differential formats that they refer to. */
export function filterForms(dxfs: DifferentialFormats): FilterForms {
  const sortCondition = propertyList(
    SortCondition,
    numbered(sortConditionNumbers, { ref: rectangleText, sortBy: enumeration(SortBy), dxf: dxfs.reference }),
  )
  const sortState = recordList(
    SortState,
    numbered(sortStateNumbers, { ref: rectangleText, sortConditions: recordsOf(listEntry, sortCondition) }),
  )
  const filterColumn = converted(
    recordList(
      StoredFilterColumn,
      numbered(filterColumnNumbers, {
        filters: valueFilter,
        customFilters,
        dynamicFilter: propertyList(DynamicFilter, dynamicFilterNumbers),
        colorFilter: propertyList(ColorFilter, numbered(colorFilterNumbers, { dxf: dxfs.reference })),
        top10: propertyList(TopFilter, topFilterNumbers),
      }),
    ),
    (column: FilterColumn) => copyFields(StoredFilterColumn, column),
    stored => {
      const column = copyFields(FilterColumn, stored)
      if (stored.hiddenButton !== undefined) column.showButton ??= !stored.hiddenButton
      return column
    },
  )
  const autoFilter = recordList(
    AutoFilterModel,
    numbered(autoFilterNumbers, { ref: rectangleText, filterColumns: recordsOf(listEntry, filterColumn), sortState }),
  )
  return { autoFilter, filterColumn, sortState, sortCondition }
}

// Tables

class AltText extends record({ text: string, summary: string }) {}

/** A table as files store it. `id` is its number in the file. */
class StoredTable extends record({
  ref: rectangle,
  headerRowCount: int32,
  totalsRowCount: int32,
  displayName: string,
  id: uint32,
  autoFilter: nested(AutoFilterModel),
  sortState: nested(SortState),
  columns: list(nested(TableColumn)),
  tableStyleInfo: nested(TableStyleInfo),
  altText: nested(AltText),
  queryTable: nested(QueryTable),
  extraId: int32,
}) {}

/** File format of column names. Line feeds are escaped, because XML attributes can't keep them. */
const columnName = converted(
  string,
  (name: string) => name.replaceAll('\n', '_x000a_'),
  name => name.replaceAll('_x000a_', '\n'),
)

function tablesForm(dxfs: DifferentialFormats): Kind<readonly StoredTable[]> {
  const { autoFilter, sortState } = filterForms(dxfs)
  const column = recordList(
    TableColumn,
    numbered(tableColumnNumbers, {
      name: columnName,
      dataDxf: dxfs.reference,
      xmlColumnPr: propertyList(XmlColumnProps, numbered(xmlColumnNumbers, { xmlDataType: byte })),
    }),
  )
  const table = recordList(
    StoredTable,
    numbered(tablePartNumbers, {
      ref: rectangleText,
      autoFilter,
      sortState,
      columns: recordsOf(listEntry, column),
      tableStyleInfo: propertyList(TableStyleInfo, tableStyleInfoNumbers),
      altText: recordList(AltText, altTextNumbers),
      queryTable: queryTableForm(sortState),
    }),
  )
  return recordsOf(listEntry, table)
}

/**
 * Returns the table as the file stores it, or undefined if the table isn't copied. Among copied cells, the table is
 * moved with its cells, and loses its filter conditions and its sort settings.
 */
function tableForFile(table: Readonly<TablePart>, context: XlsySaveContext): Readonly<TablePart> | undefined {
  const { selection } = context
  if (!selection) return table
  const ref = table.ref && context.rangeInPayload(table.ref)
  if (!ref || (copiesShownRowsOnly(selection) && lacksRows(selection.sheet, table))) return undefined
  const { autoFilter } = table
  const filterRange = autoFilter?.ref && context.rangeInPayload(autoFilter.ref)
  return Object.assign(table.copy(), {
    ref,
    autoFilter: autoFilter && new AutoFilterModel({ ref: filterRange }).share(),
    sortState: undefined,
  })
}

/** Whether too many rows are hidden to copy the table: its header, its totals or all of its data. */
function lacksRows(sheet: Worksheet, { ref, dataRange, hasHeaderRow, hasTotalsRow }: Readonly<TablePart>): boolean {
  if (!ref || !dataRange) return true
  const { r1, r2, height } = dataRange
  const lacksEnds = (hasHeaderRow && sheet.isRowHidden(ref.r1)) || (hasTotalsRow && sheet.isRowHidden(ref.r2))
  return lacksEnds || sheet.countHiddenRows(r1, r2 + 1) === height
}

function toStoredTable(table: Readonly<TablePart>, id: number | undefined): StoredTable {
  const { altText: text, altTextSummary: summary } = table
  const hasAltText = text !== undefined || summary !== undefined
  return Object.assign(copyFields(StoredTable, withoutAltText(table)), {
    id,
    queryTable: withColumnPositions(table),
    altText: hasAltText ? new AltText({ text, summary }) : undefined,
  })
}

function withoutAltText(table: Readonly<TablePart>): TablePart {
  return Object.assign(table.copy(), { altText: undefined })
}

function fromStoredTable(stored: Readonly<StoredTable>): TablePart {
  const { altText, autoFilter } = stored
  const table: TablePart = copyFields(TablePart, Object.assign(stored.copy(), { altText: undefined }))
  table.altText = altText?.text
  table.altTextSummary = altText?.summary
  if (autoFilter && !autoFilter.ref) table.autoFilter = Object.assign(autoFilter.copy(), { ref: table.filterRange })
  return table
}

/** Returns the table with the formulas of its totals row converted by `toText`. */
function mapTotals(table: Readonly<TablePart>, toText: (text: string) => string): Readonly<TablePart> {
  if (!table.columns?.some(column => column.totalsRowFormula)) return table
  const columns = table.columns.map(column => {
    const { totalsRowFormula } = column
    return totalsRowFormula ? Object.assign(column.copy(), { totalsRowFormula: toText(totalsRowFormula) }) : column
  })
  return Object.assign(table.copy(), { columns }).share()
}

/** Returns the query of a table, whose fields refer to columns by their current positions, from 1. */
function withColumnPositions({ queryTable, columns = [] }: Readonly<TablePart>): Readonly<QueryTable> | undefined {
  const refresh = queryTable?.queryTableRefresh
  if (!queryTable || !refresh?.queryTableFields) return queryTable
  const queryTableFields = refresh.queryTableFields.map(field => {
    const index = columns.findIndex(({ queryTableFieldId: id }) => id !== undefined && id === field.id)
    return index < 0 ? field : Object.assign(field.copy(), { tableColumnId: index + 1 })
  })
  const queryTableRefresh = Object.assign(refresh.copy(), { queryTableFields })
  return Object.assign(queryTable.copy(), { queryTableRefresh })
}

sheetRecords.register(SheetRecord.TableParts, {
  isCopied: true,
  write(sheet, context) {
    const { stream, differentialFormats, tableIds } = context
    const toFile = formulaIn('file', sheet)
    const tables = sheet.tables.flatMap(table => {
      const written = tableForFile(withCurrentColumnFormulas(sheet, withCurrentTotals(sheet, table)), context)
      return written ? toStoredTable(mapTotals(written, toFile), tableIds.get(table.name)) : []
    })
    tablesForm(differentialFormats).write(stream, tables)
  },
  read(sheet, context) {
    const { stream, differentialFormats, tablesByFileId } = context
    const tables = tablesForm(differentialFormats).read(stream) ?? []
    sheet.tables = tables.map(stored => {
      const table = fromStoredTable(stored).share()
      if (stored.id !== undefined) tablesByFileId.set(stored.id, table)
      return table
    })
    context.whenSheetsAreRead(() => {
      const toStored = formulaIn('stored', sheet)
      sheet.tables = sheet.tables.map(table => mapTotals(table, toStored))
    })
  },
})

sheetRecords.register(SheetRecord.AutoFilter, {
  write({ autoFilter }, { stream, differentialFormats }) {
    if (autoFilter) filterForms(differentialFormats).autoFilter.write(stream, autoFilter)
  },
  read(sheet, { stream, differentialFormats }) {
    sheet.autoFilter = filterForms(differentialFormats).autoFilter.read(stream).share()
  },
})

sheetRecords.register(SheetRecord.SortState, {
  write({ sortState }, { stream, differentialFormats }) {
    if (sortState) filterForms(differentialFormats).sortState.write(stream, sortState)
  },
  read(sheet, { stream, differentialFormats }) {
    sheet.sortState = filterForms(differentialFormats).sortState.read(stream).share()
  },
})

/** Sources that tables get their data from */

const fields = recordsOf(listEntry, recordList(QueryTableField, queryTableFieldNumbers))

function queryTableForm(sortState: Form<SortState>): Form<QueryTable> {
  const refresh = recordList(
    QueryTableRefresh,
    numbered(queryTableRefreshNumbers, {
      sortState,
      queryTableFields: fields,
      queryTableDeletedFields: recordsOf(listEntry, string),
    }),
  )
  return recordList(QueryTable, numbered(queryTableNumbers, { queryTableRefresh: refresh }))
}
