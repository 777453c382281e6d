/**
 * Provides the buttons of slicers on tables, from the values of a column and its filter. Values are read when they are
 * needed.
 */
import { ParsedFormula } from '../../formula/parsed-formula'
import type { FormulaOwner } from '../../formula/formula-owner'
import { AutoFilterModel } from '../../model/filters/auto-filter'
import { activeView } from '../../model/filters/auto-filter-manager'
import { type AutoFilterValueItem, sortValueList } from '../../model/filters/filter-dialog-values'
import { collectMenuOptions } from '../../model/filters/menu-values'
import { calendarIndex } from '../../model/fill/series-fit'
import type { Workbook } from '../../model/workbook'
import { CrossFilter, type SlicerCacheInfo } from './slicer-records'
import { findSlicedColumn, type SlicedColumn } from './slicer-registry'
import { pivotItemValues } from './sliced-field'

type Cache = Readonly<SlicerCacheInfo>
type Values = readonly AutoFilterValueItem[]

/** Number of rows above which a column is read in steps, if the application supports this. */
const rowsAtOnce = 10_000

/**
 * Returns the values of a slicer's buttons, 'reading' while they aren't known yet, or undefined if there is nothing to
 * filter.
 */
export function itemValues(workbook: Workbook, cache: Cache): Values | 'reading' | undefined {
  const column = findSlicedColumn(workbook, cache)
  if (column) return columnValues(workbook, cache, column)
  return cache.tableCache ? undefined : pivotItemValues(workbook, cache)
}

/** Everything that the values depend on, except the cells. If it changes, the values are read again. */
type Sources = readonly unknown[]

function sourcesOf({ sheet, table, column }: SlicedColumn, cache: Cache): Sources {
  return [table, column, activeView(sheet), cache.tableCache, cache.hideList]
}

/** Values that were read from a column. They are read again when cells of the table have changed. */
class ReadColumn implements FormulaOwner {
  private readonly workbook: Workbook
  private formula: ParsedFormula | undefined = undefined
  private sources: Sources = []
  private isChanged = true
  values: Values | 'reading' = 'reading'

  constructor(workbook: Workbook) {
    this.workbook = workbook
  }

  getCell(): undefined {
    return undefined
  }

  onFormulaDirty(): void {
    if (this.isChanged) return
    this.isChanged = true
    this.workbook.eventBus.trigger('redrawSheet')
  }

  /** Does nothing, because `refresh` notices another table or column. */
  onFormulaTextChanged(): void {}

  refresh(cache: Cache, column: SlicedColumn): void {
    const sources = sourcesOf(column, cache)
    if (!this.isChanged && sources.every((source, i) => source === this.sources[i])) return
    this.sources = sources
    this.isChanged = false
    this.follow(column)
    const isLong = (column.table.ref?.height ?? 0) > rowsAtOnce
    const steps = this.read(cache, column, isLong)
    if (isLong && this.workbook.eventBus.trigger('workInPieces', steps)) return
    while (!steps.next().done);
  }

  private *read(cache: Cache, column: SlicedColumn, isLong: boolean): Generator<undefined, void> {
    const { sources } = this
    const values = yield* readValues(cache, column)
    // The values are outdated: something has changed, and another read has started.
    if (this.sources !== sources) return
    this.values = values
    if (isLong) this.workbook.eventBus.trigger('redrawSheet')
  }

  /**
   * Registers a formula that refers to the table. After the table was removed and restored by undo, this must be done
   * again.
   */
  private follow({ sheet, table }: SlicedColumn): void {
    const { dependencyGraph } = this.workbook
    const text = `${table.name}[]`
    if (this.formula?.text === text) return
    if (this.formula) dependencyGraph.unregister(this.formula)
    const formula = new ParsedFormula(text, this, sheet)
    this.formula = formula.parse({ isFromFile: true }).isFormula ? formula : undefined
    if (this.formula) dependencyGraph.register(this.formula)
  }

  forget(): void {
    if (this.formula) this.workbook.dependencyGraph.unregister(this.formula)
  }
}

const readColumns = new WeakMap<Workbook, Map<string, ReadColumn>>()

function columnValues(workbook: Workbook, cache: Cache, column: SlicedColumn): Values | 'reading' {
  let columns = readColumns.get(workbook)
  if (!columns) readColumns.set(workbook, (columns = new Map()))
  for (const [name, readColumn] of columns) {
    if (workbook.slicerCaches.some(each => each.name === name)) continue
    readColumn.forget()
    columns.delete(name)
  }
  const name = cache.name ?? ''
  const currentColumn = columns.get(name) ?? new ReadColumn(workbook)
  columns.set(name, currentColumn)
  currentColumn.refresh(cache, column)
  return currentColumn.values
}

function* readValues(cache: Cache, { sheet, table, column }: SlicedColumn): Generator<undefined, Values> {
  const { ref, filterRange } = table
  const { options } = cache
  if (!ref) return []
  // The table can be without a filter if its filter buttons are hidden.
  const filter = sheet.autoFilters.findByName(table.name)?.filter ?? new AutoFilterModel({ ref: filterRange })
  const found = yield* collectMenuOptions(sheet, { table, ref, filter }, column, { ofAllRows: true })
  const marks = options.crossFilter !== CrossFilter.none
  const values = (found?.values ?? []).flatMap(value => {
    if (value.hasNoData && cache.hideList) return []
    return value.hasNoData && !marks ? { ...value, hasNoData: false } : value
  })
  return sortedValues(values, options)
}

function sortedValues(
  values: Values,
  { isDescending, usesLists, crossFilter }: Readonly<SlicerCacheInfo>['options'],
): Values {
  const sign = isDescending ? -1 : 1
  const rank = ({ text, date, hasNoData }: AutoFilterValueItem): number => {
    if (hasNoData && crossFilter === CrossFilter.withDataFirst) return 1
    return date || text === '' || !usesLists || calendarIndex(text) === undefined ? 0 : -1
  }
  const sorted = sortValueList(values, !isDescending).map(value => ({ value, rank: rank(value) }))
  return sorted
    .sort((one, other) => {
      const [a, b] = [one.value, other.value]
      if (one.rank !== other.rank) return one.rank - other.rank
      if (a.date && b.date) return sign * (Number(a.val) - Number(b.val))
      const [position, otherPosition] = usesLists ? [calendarIndex(a.text), calendarIndex(b.text)] : []
      return position === undefined || otherPosition === undefined ? 0 : sign * (position - otherPosition)
    })
    .map(({ value }) => value)
}
