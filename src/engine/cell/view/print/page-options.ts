/** The user's choice of which cells of a sheet are printed, and how. Each change is one undo step. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { ReferenceParser } from '../../formula/text/reference-parser'
import { AbsoluteEdge, CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import type { HeaderFooterRecord } from '../../model/page/header-footer-record'
import { setHeaderFooter, setPageOptions } from '../../model/page/page-changes'
import type { PageOptions } from '../../model/page/page-options'
import { getPrintTitles, type PrintTitles } from '../../model/page/print-titles'
import { getFrozenCell } from '../../model/sheet-settings'
import type { Worksheet } from '../../model/worksheet'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { setFitToPages } from './fit-to-pages'
import { fittedCounts } from './print-layout'
import { printAreaOf } from './print-ranges'

/** Changes to the print options of a sheet. Missing fields leave the sheet as it is. */
export interface PageOptionsChange {
  readonly options: Readonly<PageOptions>
  /** References to the titles, in the reference style that the user has chosen. */
  readonly titles?: PrintTitles
  readonly headerFooter?: Readonly<HeaderFooterRecord>
}

/**
 * Returns the print options as the user sees and changes them. The page counts are 0 if the sheet isn't fitted to
 * pages.
 */
export function shownPageOptions(sheet: Worksheet): Readonly<PageOptions> {
  const { width, height } = fittedCounts(sheet)
  const options = sheet.pageOptions.copy()
  options.pageSetup = Object.assign(options.pageSetup.copy(), { fitToWidth: width, fitToHeight: height })
  return options.share()
}

/** Applies changed print options as one undo step. With `noHistory`, for read-only mode, the change isn't recorded. */
export function applyPageOptions(sheet: Worksheet, change: PageOptionsChange, noHistory = false): void {
  const { history } = sheet.workbook
  const { options, titles, headerFooter } = change
  const apply = (): void => {
    const { fitToWidth = 0, fitToHeight = 0, scale = 100 } = options.pageSetup
    const isFitted = fitToWidth !== 0 || fitToHeight !== 0
    const before = fittedCounts(sheet)
    if (fitToWidth !== before.width || fitToHeight !== before.height) setFitToPages(sheet, fitToWidth, fitToHeight)
    const next = options.copy()
    const { pageSetup: now } = sheet.pageOptions
    // In a fitted sheet the scale follows from the page counts. Files can have page counts even if the sheet isn't
    // fitted.
    const scaling = { fitToWidth: now.fitToWidth, fitToHeight: now.fitToHeight, scale: isFitted ? now.scale : scale }
    next.pageSetup = Object.assign(next.pageSetup.copy(), scaling)
    setPageOptions(sheet, next)
    if (titles) setPrintTitles(sheet, titles)
    if (headerFooter) setHeaderFooter(sheet, headerFooter)
  }
  const run = (): void => history.runAction(ActionDescription.Unnamed, apply)
  if (noHistory) history.withoutRecording(run)
  else run()
}

// Names of printed ranges

const { C1, R1, C2, R2 } = AbsoluteEdge
const allAbsolute = C1 + R1 + C2 + R2

function absolute({ c1, r1, c2, r2 }: CellRectangle): CellRectangle {
  return new CellRectangle(c1, r1, c2, r2, allAbsolute)
}

/** Sets the ranges that a defined name of the sheet refers to. An empty list removes the name. */
function setSheetName(sheet: Worksheet, name: string, ranges: readonly CellRectangle[]): void {
  const { names } = sheet.workbook.dependencyGraph
  const old = names.findIn(name, sheet.id)
  const reference = ReferenceParser.runWithStyle('A1', () =>
    ranges.map(range => ReferenceParser.sheetRangeText(sheet.name, absolute(range))).join(','),
  )
  if (reference === (old?.reference ?? '')) return
  if (reference === '') {
    if (old) names.remove(old)
    return
  }
  const record = { name, reference, isTable: false, sheetId: sheet.id }
  names.edit(old, record, { skipsChecks: true })
}

/**
 * Parses a reference to titles in the user's reference style or else in A1 style, which the sheet's own titles have.
 */
function parseTitle(text: string | undefined): CellRectangle | undefined {
  const written = text?.trim()
  if (!written) return undefined
  const parse = () => ReferenceParser.parseRange(written)
  return parse() ?? ReferenceParser.runWithStyle('A1', parse)
}

/** Sets the rows and columns that are repeated on each page. Nothing changes if one of the texts isn't a reference. */
function setPrintTitles(sheet: Worksheet, { columns, rows }: PrintTitles): void {
  const [columnRange, rowRange] = [parseTitle(columns), parseTitle(rows)]
  if ((columns?.trim() && !columnRange) || (rows?.trim() && !rowRange)) return
  setSheetName(sheet, 'Print_Titles', [
    ...(columnRange ? [new CellRectangle(columnRange.c1, 0, columnRange.c2, lastSheetRow)] : []),
    ...(rowRange ? [new CellRectangle(0, rowRange.r1, lastSheetColumn, rowRange.r2)] : []),
  ])
}

/** Sets the ranges that are printed. Without any range, everything on the sheet is printed. */
export function setPrintArea(sheet: Worksheet, ranges: readonly CellRectangle[]): void {
  setSheetName(sheet, 'Print_Area', ranges)
}

/** Replaces one range of the print area. If there is no print area, `to` becomes the only range of a new one. */
export function changePrintRange(sheet: Worksheet, from: CellRectangle, to: CellRectangle): void {
  const area = printAreaOf(sheet)
  setPrintArea(sheet, area.length > 0 ? area.map(range => (range.isEqual(from) ? to : range)) : [to])
}

/** Whether none of the selected cells is printed. False if the sheet has no print area. */
export function isSelectionOutsidePrintArea(sheet: Worksheet): boolean {
  const area = printAreaOf(sheet)
  return area.length > 0 && !sheet.selection.ranges.some(range => area.some(printed => printed.intersects(range)))
}

type PrintTitlesPreset = 'first' | 'frozen' | 'current'

/** Returns the rows or columns of a preset as a reference such as "$A:$B", or undefined if there are none. */
export function printTitlesPresetRange(
  view: SheetGridView,
  preset: PrintTitlesPreset,
  forColumns: boolean,
): string | undefined {
  if (preset === 'current') {
    const { rows, columns } = getPrintTitles(view.model)
    return forColumns ? columns : rows
  }
  const { c1, r1 } = getFrozenCell(view.model)
  const count = preset === 'first' ? 1 : forColumns ? c1 : r1
  if (count === 0) return undefined
  const range = forColumns
    ? new CellRectangle(0, 0, count - 1, lastSheetRow)
    : new CellRectangle(0, 0, lastSheetColumn, count - 1)
  return absolute(range).toA1()
}
