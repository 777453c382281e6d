/**
 * Creates and updates the workbook inside a chart whose cells are not in the document. Other programs use it to edit
 * the chart's data.
 */
import '../../../cell/model/registrations'
import { getRangesOfReference } from '../../../cell/formula/text/reference-text'
import { DefaultStyles } from '../../../cell/format/style-cache'
import { setColumnsHidden, setRowsHidden } from '../../../cell/model/lines/sheet-sizes'
import { Workbook } from '../../../cell/model/workbook'
import { withoutWaiting } from '../../base/needs-code'
import { objectRegistry } from '../../base/object-registry'
import { isPackage } from '../../binary/charts/external-data'
import '../../binary/xlsy/registrations'
import { XlsyFileReader } from '../../binary/xlsy/xlsy-file-reader'
import { XlsyFileWriter } from '../../binary/xlsy/xlsy-file-writer'
import { linesInRuns } from '../../clipboard/copied-grid'
import { chartFields, type CChartDrawing } from '../model/chart-drawing'
import { referencesOf } from '../model/data/chart-references'
import { type CategoryCache, levelsOf } from '../model/data/value-cache'
import { readReference, skipsHidden } from './cell-references'
import { sheetOf } from './followed-cells'
import { refreshData } from './linked-workbook'
import { filledPart } from './range-grid'
import { findOrAddSheet, replaceDifferentValue, writeData, writeIntoEmptyCell } from './write-cells'

/**
 * Returns a new workbook with the chart's data, as a payload. Rows and columns that the chart leaves out, because they
 * are hidden, are hidden there too. Undefined if the chart refers to no cells.
 */
export function buildTemporaryWorkbook(chart: CChartDrawing): Uint8Array | undefined {
  return objectRegistry.whileLoading(() => {
    const workbook = new Workbook()
    workbook.history.withoutRecording(() => {
      hideLines(workbook, chart)
      writeData(workbook, chart, writeIntoEmptyCell)
    })
    return workbook.sheets.length > 0 ? new XlsyFileWriter(workbook).write({ form: 'raw' }) : undefined
  })
}

/**
 * Reads data that the chart has no copy of from the workbook inside the chart, without recording this. Does nothing if
 * that workbook is damaged.
 */
export function readOwnWorkbook(chart: CChartDrawing): void {
  const workbook = new Workbook()
  try {
    new XlsyFileReader('data').read(chart.chartSpace.workbookData ?? new Uint8Array(), workbook)
  } catch {
    return
  }
  const [sheet] = workbook.sheets
  for (const reference of referencesOf(chart)) {
    const { text, role, cache } = reference
    if (sheet && !cache) reference.putCache(readReference(sheet, text, role, skipsHidden(chart)))
  }
}

/**
 * Writes changed points into the workbook inside the chart, and updates the chart from the formulas there. `after` is
 * data that the chart now has instead of `before`.
 */
export function updateOwnWorkbook(chart: CChartDrawing, before: CategoryCache | undefined, after: CategoryCache): void {
  const earlier = before ? levelsOf(before) : []
  const changed = new Map(levelsOf(after).map((level, depth) => [level, earlier[depth]]))
  changeOwnWorkbook(chart, workbook => {
    // The chart would otherwise lose data whose cells are missing.
    writeMissingData(workbook, chart)
    writeData(workbook, chart, (sheet, row, column, cache, index) => {
      const isChanged = changed.has(cache) && changed.get(cache)?.at(index) !== cache.at(index)
      if (isChanged) replaceDifferentValue(sheet, row, column, cache, index)
    })
  })
}

/** Writes the chart's data into the cells to which it refers, unless they have a value. */
export function writeMissingData(workbook: Workbook, chart: CChartDrawing): void {
  objectRegistry.whileLoading(() => writeData(workbook, chart, writeIntoEmptyCell))
}

/**
 * Runs `change`, which changes the workbook inside the chart, and updates the chart from the formulas there. Must be
 * called within an undo step. Returns false if the chart has no workbook, or a package of another program, which isn't
 * changed. Also returns false for a damaged workbook, which is removed, so that the next save creates a new one from the
 * chart's data.
 */
export function changeOwnWorkbook(chart: CChartDrawing, change: (workbook: Workbook) => void): boolean {
  const { workbookData } = chart.chartSpace
  if (!workbookData?.length || isPackage(workbookData)) return false
  // Reading a workbook replaces the default styles of the open one.
  const defaults = { ...DefaultStyles }
  let written: Uint8Array | undefined
  try {
    const workbook = new Workbook()
    withoutWaiting(() => new XlsyFileReader().read(workbookData, workbook))
    workbook.history.withoutRecording(() => {
      change(workbook)
      workbook.dependencyGraph.calculateNow()
    })
    refreshData(chart, workbook)
    written = new XlsyFileWriter(workbook).write({ form: 'raw' })
  } catch {
    written = undefined
  } finally {
    Object.assign(DefaultStyles, defaults)
  }
  chartFields.workbookData.set(chart, written)
  return written !== undefined
}

/** Hides the same rows and columns as on the sheets that the chart shows. Does nothing for a chart without a sheet. */
function hideLines(workbook: Workbook, chart: CChartDrawing): void {
  const shownSheet = sheetOf(chart)
  if (!shownSheet || !skipsHidden(chart)) return
  for (const { text } of referencesOf(chart)) {
    for (const { sheet, rectangle } of getRangesOfReference(text, shownSheet, { resolvesNames: false })) {
      const { r1, c1, r2, c2 } = filledPart(sheet, rectangle)
      if (sheet.countHiddenRows(r1, r2 + 1) + sheet.countHiddenColumns(c1, c2 + 1) === 0) continue
      const copy = findOrAddSheet(workbook, sheet.name)
      const rows = linesBetween(r1, r2).filter(row => sheet.isRowHidden(row))
      const columns = linesBetween(c1, c2).filter(column => sheet.isColumnHidden(column))
      for (const [first, last] of linesInRuns(rows)) setRowsHidden(copy, true, first, last)
      for (const [first, last] of linesInRuns(columns)) setColumnsHidden(copy, true, first, last)
    }
  }
}

const linesBetween = (first: number, last: number): readonly number[] =>
  Array.from({ length: last - first + 1 }, (_, index) => first + index)
