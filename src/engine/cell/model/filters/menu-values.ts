/**
 * Collects what the filter menu offers for a column. This is done in steps, because a long list has very many cells.
 */
import type { ThemeColors } from '../../../common/drawing/format/colors'
import type { CellColor } from '../../format/cell-colors'
import type { CellFormat } from '../../format/cell-format'
import { numberFormatDateParts } from '../../format/numbers/serial-date'
import { styleCache } from '../../format/style-cache'
import { CellRectangle } from '../cell-rectangle'
import { type CellAccess, CellValueType } from '../cells/cell-access'
import { headerText } from '../tables/table-column-names'
import type { Worksheet } from '../worksheet'
import { columnWithId, type FilterOwner } from './auto-filter-manager'
import { withCurrentTexts } from './current-values'
import { DateGroupItem, DateRange, DateTimeGrouping } from './date-group'
import { rangeWithNewRows } from './filter-apply'
import { hideRows } from './filter-rows'
import {
  type AutoFilterDialogOptions,
  type AutoFilterValueItem,
  type ColumnKind,
  type DateEntry,
  sortValueList,
} from './filter-dialog-values'
import { isDateCell, type RowTest, shownText } from './filtered-cell'

/** Number of rows that are read in one step. After each step, the caller can check how much time has passed. */
const rowsAtOnce = 1000

/** Text in the list of values. It represents all cells that show this text. */
interface Entry {
  readonly text: string
  readonly val: string
  isShown: boolean
  /** Earliest date of the cells, as a serial date. Undefined if the text isn't a date. */
  first: number | undefined
  /** Latest date of the cells. */
  last: number | undefined
  /** Whether some of the cells contain the text without a date value. */
  isAlsoText: boolean
  /** Whether the text is in a row that the filters of other columns show. */
  hasData: boolean
}

/**
 * Collects the contents of the filter menu and yields after every step. Returns undefined if there is no filter, or if
 * it has no column at `columnOffset`. If `ofAllRows` is true, the values include texts whose rows are all hidden by the
 * filters of other columns. `hasNoData` is set for these texts.
 */
export function* collectMenuOptions(
  sheet: Worksheet,
  owner: FilterOwner,
  columnOffset: number,
  { ofAllRows = false } = {},
): Generator<undefined, AutoFilterDialogOptions | undefined> {
  const { table } = owner
  const filter = owner.filter && withCurrentTexts(sheet, owner.filter)
  const columnId = sheet.autoFilters.filterColumnFor(owner, columnOffset, true)
  if (!filter?.ref || columnId === null || columnOffset < 0 || columnOffset >= owner.ref.width) return undefined
  const ref = table ? filter.ref : rangeWithNewRows(sheet, owner)
  const filterColumn = columnWithId(filter, columnId)
  const entries = new ColumnEntries(filterColumn?.createTest(sheet.workbook.theme) ?? (() => true))
  const others = (filter.filterColumns ?? [])
    .filter(column => column !== filterColumn && !column.isFree)
    .map(column => ({ column, test: column.createTest(sheet.workbook.theme) }))
  const lastRow = Math.min(ref.r2, sheet.cellRowCount - 1)
  const column = ref.c1 + columnId
  for (let row = ref.r1 + 1; row <= lastRow; row += rowsAtOnce) {
    const end = Math.min(lastRow, row + rowsAtOnce - 1)
    const isHidden = new Uint8Array(end - row + 1)
    const block = new CellRectangle(ref.c1, row - 1, ref.c2, end)
    for (const other of others) hideRows(sheet, block, other.column, isHidden, other.test)
    let blanks = isHidden.reduce((count, flag) => count + 1 - flag, 0)
    let hiddenBlanks = isHidden.length - blanks
    sheet.visitExistingByColumn(new CellRectangle(column, row, column, end), cell => {
      const hasData = isHidden[cell.row - row] !== 1
      if (!hasData && !ofAllRows) return
      if (cell.valueType !== CellValueType.Empty) {
        if (hasData) blanks--
        else hiddenBlanks--
      }
      entries.add(cell, hasData)
    })
    if (blanks > 0) entries.addBlank()
    else if (hiddenBlanks > 0 && ofAllRows) entries.addBlank(false)
    yield undefined
  }
  if (lastRow < ref.r2) {
    const hasData = others.every(({ test }) => test(undefined))
    if (hasData || ofAllRows) entries.addBlank(hasData)
  }
  const kind = entries.kind
  const condition = filterColumn?.customFilters?.copy()
  if (condition) {
    condition.customFilters = condition.customFilters?.map(each => each.toOffered({ isDate: kind === 'date' }))
  }
  const sortState = filter.sortState ?? table?.sortState
  const sortedBy = sortState?.sortConditions?.find(({ ref: line }) => line?.c1 === column)
  const fill = sortedBy?.dxf?.fill
  return {
    cellId: new CellRectangle(owner.ref.c1 + columnOffset, owner.ref.r1).toA1(),
    values: sortValueList(entries.items()),
    filter:
      condition?.share() ??
      filterColumn?.dynamicFilter ??
      filterColumn?.top10 ??
      filterColumn?.colorFilter ??
      filterColumn?.filters?.copy(),
    sortState,
    displayName: table?.name,
    columnKind: kind,
    columnName: sheet.visitCell(owner.ref.r1, column, headerText),
    sortColor: fill?.fgColor ?? fill?.bgColor,
    ...entries.colors(sheet.workbook.theme),
    showButton: filterColumn?.showButton ?? true,
    pivot: undefined,
  }
}

class ColumnEntries {
  private readonly test: RowTest
  /** Entries by their text in lower case. */
  private readonly byText = new Map<string, Entry>()
  /** Entries by format id and value. They avoid formatting the same value several times. */
  private readonly known = new Map<number, Map<number | string, Entry>>()
  private readonly counts = { text: 0, number: 0, date: 0 }

  constructor(test: RowTest) {
    this.test = test
  }

  /** Type of most values. If there are equally many, text is preferred to dates, and dates to numbers. */
  get kind(): ColumnKind {
    const { text, number, date } = this.counts
    if (date > text && date >= number) return 'date'
    return number > text ? 'number' : 'text'
  }

  addBlank(hasData = true): void {
    const known = this.byText.get('')?.hasData ?? false
    this.byText.set('', { ...newEntry('', ''), isShown: this.test(undefined), hasData: hasData || known })
  }

  add(cell: CellAccess, hasData: boolean): void {
    const { valueType, number, text, formatId } = cell
    let ofFormat = this.known.get(formatId)
    if (!ofFormat) this.known.set(formatId, (ofFormat = new Map()))
    if (valueType === CellValueType.Empty) return
    const isNumber = valueType === CellValueType.Number
    // Texts with several fonts, booleans and errors are rare, so they aren't remembered.
    const key = isNumber ? number : valueType === CellValueType.String ? text : undefined
    let entry = key === undefined ? undefined : ofFormat.get(key)
    if (!entry) {
      entry = this.entryFor(cell, isNumber)
      if (key !== undefined) ofFormat.set(key, entry)
    }
    entry.hasData ||= hasData
    this.counts[entry.first !== undefined && isNumber ? 'date' : isNumber ? 'number' : 'text']++
  }

  private entryFor(cell: CellAccess, isNumber: boolean): Entry {
    const text = shownText(cell)
    const key = text.toLowerCase()
    let entry = this.byText.get(key)
    if (!entry) this.byText.set(key, (entry = newEntry(text, isNumber ? String(cell.number) : text)))
    entry.isShown ||= this.test(cell)
    if (isNumber && isDateCell(cell)) {
      entry.first = Math.min(entry.first ?? Infinity, cell.number!)
      entry.last = Math.max(entry.last ?? -Infinity, cell.number!)
    } else entry.isAlsoText = true
    return entry
  }

  items(): AutoFilterValueItem[] {
    const days = new Map<number, number>()
    const entries = [...this.byText.values()]
    for (const { first } of entries) {
      if (first !== undefined) days.set(Math.floor(first), (days.get(Math.floor(first)) ?? 0) + 1)
    }
    return entries.map(({ text, val, isShown: visible, first, last, isAlsoText, hasData }) => {
      const isAlone = first === undefined || days.get(Math.floor(first)) === 1
      const date = first === undefined ? undefined : dateEntry(first, last ?? first, isAlone)
      const item = { text, val: date ? String(first) : val, visible, ...(date && { date, isAlsoText }) }
      return hasData ? item : { ...item, hasNoData: true }
    })
  }

  /** Returns the different colours of the cells. As in a filter, colours that look the same count as one. */
  colors(theme: ThemeColors): Pick<AutoFilterDialogOptions, 'fillColors' | 'fontColors'> {
    const formats = Array.from(this.known.keys(), id => styleCache.getFormat(id))
    const colorsOf = (colorOf: (format: CellFormat | undefined) => Readonly<CellColor> | undefined) => {
      const colors = new Map<number, Readonly<CellColor> | undefined>()
      for (const color of formats.map(colorOf)) {
        const rgb = color?.getRgb(theme) ?? 0
        if (!colors.has(rgb)) colors.set(rgb, color)
      }
      return colors.size > 1 ? [...colors.values()] : []
    }
    return {
      fillColors: colorsOf(format => format?.fill?.fgColor ?? format?.fill?.bgColor),
      fontColors: colorsOf(format => format?.font?.color),
    }
  }
}

const newEntry = (text: string, val: string): Entry => ({
  text,
  val,
  isShown: false,
  hasData: false,
  first: undefined,
  last: undefined,
  isAlsoText: false,
})

const { year, month, day, hour, minute, second } = DateTimeGrouping

/**
 * Returns the shortest period that contains all dates of an entry, or undefined if `first` isn't a valid date. Periods
 * shorter than a day are only used if the day has several entries.
 */
function dateEntry(first: number, last: number, isAloneOnDay: boolean): DateEntry | undefined {
  const parts = numberFormatDateParts(first)
  if (!parts) return undefined
  const levels = isAloneOnDay ? [day, month] : [second, minute, hour, day, month]
  const dateTimeGrouping = levels.find(level => isInPeriod(first, last, level)) ?? year
  const { hour: h, minute: m, second: s } = parts
  return { year: parts.year, month: parts.month, day: parts.day, hour: h, minute: m, second: s, dateTimeGrouping }
}

function isInPeriod(first: number, last: number, dateTimeGrouping: DateTimeGrouping): boolean {
  if (first === last) return true
  const period = DateGroupItem.fromRange(new DateRange({ start: first, end: first, dateTimeGrouping }))?.toRange()
  return period !== undefined && last < (period.end ?? 0)
}
