/** Shows the records behind a value of a pivot table on a new sheet. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { translate } from '../../../common/base/translate'
import { CellFormat, CellNumberFormat } from '../../format/cell-format'
import { generalCode } from '../../format/numbers/format-tokens'
import { createWorksheet } from '../../model/book/workbook-sheets'
import { CellRectangle, lastSheetRow } from '../../model/cell-rectangle'
import { CellValue, emptyValue } from '../../model/cells/cell-value'
import { fillWithValues } from '../../model/fill/filled-values'
import { addFilterOrTable } from '../../model/filters/filter-creation'
import { changeCellFormats } from '../../model/range/cell-formats'
import type { CellPosition } from '../../model/sheet-selection'
import { getViewSetting, setViewSetting } from '../../model/sheet-settings'
import type { Worksheet } from '../../model/worksheet'
import type { PivotCacheField } from '../cache/cache-field'
import { type PivotCacheValue, PivotValueType } from '../cache/cache-value'
import type { PivotCacheDefinition } from '../cache/pivot-cache'
import type { PivotCacheRecordStore } from '../cache/record-store'
import { buildRecordFilters } from '../layout/record-filters'
import { itemsOfRecords } from '../layout/record-items'
import { updateLayout } from '../layout/update-layout'
import { PivotDraft } from '../pivot-draft'
import { codeOfValue, textOfValue } from '../table/item-texts'
import { cellMembers, type MemberItem } from './cell-info'

const longestSheetName = 31

/** Returns a sheet name such as "Info1-East-2020", with the first free number and the texts of the members. */
export function detailsSheetName({ workbook, table, cache }: PivotDraft, members: readonly MemberItem[]): string {
  const suffix = members.map(({ field, item }) => {
    const value = cache.cacheFields?.[field]?.items?.get(item)
    const code = table.pivotFields?.[field]?.numFmt ?? cache.cacheFields?.[field]?.numFmt
    const text = value ? textOfValue(value, code) : ''
    return text === '' ? '' : `-${text}`
  })
  const base = translate('Info')
  const names = workbook.sheets.map(({ name }) => `${name}-`.toUpperCase())
  const isTaken = (number: number): boolean => names.some(name => name.startsWith(`${base}${number}-`.toUpperCase()))
  let number = 1
  while (isTaken(number)) number++
  // Files whose sheet names contain these characters can't be opened in other programs.
  const name = `${base}${number}${suffix.join('')}`.replace(/[/\\?*[\]:]/g, '')
  return name.slice(0, longestSheetName).replace(/'+$/, '')
}

/** Returns the records that the pivot table includes and that have all of the given members. */
function selectRecords(draft: PivotDraft, members: readonly MemberItem[]): readonly number[] {
  const { cache } = draft
  const filters = Array.from(buildRecordFilters(draft).itemFilters, ([field, shown]) => {
    const items = itemsOfRecords(cache, field)
    return (record: number): boolean => !items || shown[items[record]! - 1] === 1
  })
  const tests = members.map(({ field, item }) => {
    const items = itemsOfRecords(cache, field)
    return (record: number): boolean => items?.[record] === item + 1
  })
  // Filters by values remove items from the tree.
  const all = [...filters, ...tests, updateLayout(draft).tree.recordTest(draft)]
  return Array.from({ length: cache.records?.count ?? 0 }, (_, record) => record).filter(record =>
    all.every(test => test(record)),
  )
}

/** Column of the records, and the field to which it belongs. */
interface DetailColumn {
  readonly field: Readonly<PivotCacheField>
  readonly column: PivotCacheRecordStore
}

/** Returns the value of a record. The returned object is reused by the next call. */
function recordValue({ field, column }: DetailColumn, record: number): PivotCacheValue {
  const value = column.get(record)
  const items = field.sharedItems?.items
  return value.type === PivotValueType.Index && items ? items.get(Number(value.val)) : value
}

function cellValueOf(recorded: PivotCacheValue): CellValue {
  const { type } = recorded
  if (type === undefined || type === PivotValueType.Missing) return emptyValue
  const value = recorded.toCellValue()
  return type === PivotValueType.Error ? CellValue.error(value.text ?? '') : value
}

/** Gives the cells of a column the number format of its field. Dates in a column of numbers have one of their own. */
function formatColumn(sheet: Worksheet, column: number, detail: DetailColumn, selection: readonly number[]): void {
  const { numFmt = generalCode } = detail.field
  const put = (code: string, first: number, last: number): void => {
    if (code === generalCode) return
    const format = new CellFormat({ num: new CellNumberFormat({ code }) }).share()
    changeCellFormats(sheet, new CellRectangle(column, first, column, last), () => format, { creates: true })
  }
  put(numFmt, 1, Math.max(1, selection.length))
  selection.forEach((record, row) => {
    const code = codeOfValue(recordValue(detail, record), numFmt)
    if (code !== numFmt) put(code, row + 1, row + 1)
  })
}

interface DetailCells {
  readonly rowCount: number
  readonly lastColumn: number
}

/**
 * Writes the names of the fields into the first row and the records below it. Returns the size of the written range,
 * which has at least one data row even if no records are selected.
 */
export function writeDetailRecords(
  sheet: Worksheet,
  { cacheFields = [], records }: Readonly<PivotCacheDefinition>,
  selection: readonly number[],
): DetailCells {
  const columns = cacheFields.flatMap((field, index): DetailColumn | [] => {
    const column = records?.columns?.[index]
    return column ? { field, column } : []
  })
  const rowCount = Math.max(1, selection.length)
  const values: CellValue[] = columns.map(({ field }) => CellValue.text(field.name ?? ''))
  for (const record of selection) {
    for (const column of columns) values.push(cellValueOf(recordValue(column, record)))
  }
  while (values.length < columns.length * (rowCount + 1)) values.push(emptyValue)
  const lastColumn = columns.length - 1
  fillWithValues(sheet, new CellRectangle(0, 0, lastColumn, rowCount), values)
  columns.forEach((column, index) => formatColumn(sheet, index, column, selection))
  return { rowCount, lastColumn }
}

/**
 * Shows the records behind the value in `cell` on a new sheet, which is inserted before that of the pivot table and
 * activated. Returns an error if that isn't possible.
 */
export function showDetails(sheet: Worksheet, tableId: string, cell: CellPosition): ErrorId | undefined {
  const { DataRangeError, PivotSourceError, ProtectedWorkbookError, SheetEndError } = c_oZylError.ID
  const draft = PivotDraft.open(sheet, tableId)
  if (!draft?.cache.records?.columns) return PivotSourceError
  const members = cellMembers(draft.table, cell)
  if (!members) return DataRangeError
  const selection = selectRecords(draft, members)
  if (selection.length > lastSheetRow) return SheetEndError
  const { workbook } = sheet
  if (workbook.protection?.lockStructure) return ProtectedWorkbookError
  workbook.history.runAction(ActionDescription.Unnamed, () => {
    const details = createWorksheet(workbook, sheet.index, detailsSheetName(draft, members))
    setViewSetting(details, 'rightToLeft', getViewSetting(sheet, 'rightToLeft'))
    const { rowCount, lastColumn } = writeDetailRecords(details, draft.cache, selection)
    addFilterOrTable(details, new CellRectangle(0, 0, lastColumn, rowCount), workbook.tableStyles.defaultTableStyle)
    workbook.showSheet(details)
  })
  return undefined
}
