/**
 * Measures a sheet on paper. Column widths are those of the file and row heights those in points, whatever the screen
 * shows.
 */
import { EventBus } from '../../../common/base/event-bus'
import type { FontRecord } from '../../../common/libfont/font-types'
import { DefaultStyles, styleCache } from '../../format/style-cache'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { formatIdAt, textIdAt } from '../../model/cells/cell'
import { RecordPart } from '../../model/cells/cell-column-store'
import { SheetCoEditing } from '../../model/co-editing/sheet-co-editing'
import { PrintedErrors } from '../../model/page/page-setup'
import type { Workbook } from '../../model/workbook'
import type { Worksheet } from '../../model/worksheet'
import { autoRowHeightOfCell } from '../sheet/automatic-row-heights'
import { SheetGridView } from '../sheet/sheet-grid-view'
import { buildColumnRecord, initMetrics, pixelsOfPoints } from '../sheet/sheet-metrics'
import { measureDefaultFont } from '../text/default-font-metrics'
import { shownFont } from '../text/shown-font'
import type { SheetViewOwner, ViewBus } from '../view-events'
import { PageContext } from './page-context'

/** Owner of the views of sheets that are only printed. */
class PaperOwner implements SheetViewOwner {
  readonly workbook: Workbook
  readonly bus: ViewBus = new EventBus()
  readonly coEditing = new SheetCoEditing()
  readonly defaultFont: Readonly<FontRecord> = shownFont(DefaultStyles.font).record
  readonly cellContext = new PageContext(this.defaultFont)
  readonly overlayContext = undefined
  readonly commentContexts = undefined
  readonly cellPadding: number
  readonly isDrawingSelected = false
  readonly isPrintPreview = true
  readonly isPickingReferences = false

  constructor(workbook: Workbook) {
    this.workbook = workbook
    const { digitWidth, cellPadding } = measureDefaultFont(this.defaultFont)
    workbook.maxDigitWidth = digitWidth
    this.cellPadding = cellPadding
  }
}

const errorTexts: Readonly<Record<PrintedErrors, string | undefined>> = {
  [PrintedErrors.displayed]: undefined,
  [PrintedErrors.blank]: '',
  [PrintedErrors.dash]: '--',
  [PrintedErrors.NA]: '#N/A',
}

/** Smallest number of rows to lay out at once. */
const fewestRows = 4096
/**
 * Factor by which the number of laid-out rows grows at least each time. It limits how often their records are copied.
 */
const rowGrowth = 1.25

/**
 * A sheet laid out on endless paper, for printing. Positions are in pixels of 1/96 inch from the first row or column.
 */
export class PaperSheet {
  readonly model: Worksheet
  readonly view: SheetGridView
  readonly context: PageContext

  constructor(model: Worksheet) {
    this.model = model
    const owner = new PaperOwner(model.workbook)
    this.context = owner.cellContext
    const view = new SheetGridView(model, owner)
    this.view = view
    initMetrics(view)
    // Headings and groups take up no space in front of the cells, because pages position headings separately.
    Object.assign(view, { cellsLeft: 0, cellsTop: 0, headersLeft: 0, headersTop: 0, headersWidth: 0, headersHeight: 0 })
    Object.assign(view, { rowGroupsWidth: 0, columnGroupsHeight: 0 })
    view.outdatedColumn = view.outdatedRow = Infinity
    view.errorText = errorTexts[model.pageOptions.pageSetup.errors ?? PrintedErrors.displayed]
    const columns = Math.min(Math.max(model.cellColumnCount, model.columns.length), lastSheetColumn + 1)
    view.columnRecords.layOut(0, columns, column => buildColumnRecord(view, column))
  }

  /** Returns where a row or column begins. */
  offset(areRows: boolean, line: number): number {
    if (areRows) this.layOutRows(line)
    return areRows ? this.view.rowTop(line) : this.view.columnLeft(line)
  }

  /** Returns the first row or column that ends after `offset`, or `last` + 1 if none up to `last` does. */
  lineAt(areRows: boolean, offset: number, last: number): number {
    const { view } = this
    const records = areRows ? view.rowRecords : view.columnRecords
    for (let count = -1; areRows && count < records.count && records.offset(records.count) <= offset;) {
      count = records.count
      this.layOutRows(Math.min(last + 1, count + 1))
    }
    if (records.count > 0 && records.offset(records.count) > offset) return Math.min(records.lineAt(offset), last + 1)
    // All following rows or columns have the same size.
    const size = areRows ? view.defaultRowSize : view.defaultColumnSize
    if (size <= 0) return last + 1
    return Math.min(last + 1, records.count + Math.floor((offset - records.offset(records.count)) / size))
  }

  /** Lays out the rows and columns of a range so that they can be drawn. */
  cover({ r2, c2 }: CellRectangle): void {
    const { columnRecords } = this.view
    this.layOutRows(r2 + 1)
    this.addRows(r2 + 1)
    const { count } = columnRecords
    if (count <= c2) columnRecords.layOut(count, c2 + 1, column => buildColumnRecord(this.view, column))
  }

  /** Lays out the rows in front of `end`. Rows after the last record all have the same height and need no layout. */
  private layOutRows(end: number): void {
    const { view, model } = this
    const first = view.rowRecords.count
    const known = Math.min(Math.max(model.cellRowCount, model.rows.lastRow + 1), lastSheetRow + 1)
    if (end > first && first < known)
      this.addRows(Math.min(known, Math.max(end, Math.ceil(first * rowGrowth), fewestRows)))
  }

  private addRows(end: number): void {
    const { view, model } = this
    const { rowRecords } = view
    const first = rowRecords.count
    if (end <= first) return
    const needed = this.measureRows(first, end - 1)
    rowRecords.layOut(first, end, row => {
      const points = model.rows.getShownHeight(row, model.allRows.hidden)
      rowRecords.setHeight(row, points ?? null)
      if (points !== undefined) return pixelsOfPoints(view, points)
      return needed.get(row)?.height ?? view.defaultRowHeightPx
    })
    for (const [row, { descent }] of needed) rowRecords.setMeasured(row, descent)
  }

  /**
   * Returns the height and text descent, in pixels, that the contents of rows need. Rows whose cells all have default
   * fonts and alignments are left out. The heights stored in the sheet don't change.
   */
  private measureRows(first: number, last: number): ReadonlyMap<number, { height: number; descent: number }> {
    const { view, model } = this
    const { pendingHeights } = view
    const needed = new Map<number, { height: number; descent: number }>()
    for (const row of this.rowsToMeasure(first, last)) {
      pendingHeights.heightInProgress = view.defaultRowHeightPx
      pendingHeights.descentInProgress = view.defaultTextDescent
      model.visitExistingCells<never>(new CellRectangle(0, row, lastSheetColumn, row), cell => {
        const merge = model.getMergedArea(row, cell.column)
        if (merge === undefined || merge.height === 1) autoRowHeightOfCell(view, cell)
        return undefined
      })
      needed.set(row, { height: pendingHeights.heightInProgress, descent: pendingHeights.descentInProgress })
    }
    pendingHeights.heightInProgress = null
    return needed
  }

  /**
   * Returns the rows with a cell that has its own font, alignment or text styles. Only these are measured, because a
   * sheet can have a million others.
   */
  private rowsToMeasure(first: number, last: number): ReadonlySet<number> {
    const { model } = this
    const { sharedStrings } = model.workbook
    const rows = new Set<number>()
    const isPlain: (boolean | undefined)[] = [true]
    for (const store of model.cellColumns) {
      if (!store) continue
      // Adjacent cells mostly have equal record heads, which contain the format and the type of the value. Equal heads
      // are checked only once, except for texts, because the head doesn't tell which text a cell has.
      let plainHead = 0
      for (let row = Math.max(first, store.firstRow); row <= Math.min(last, store.lastRow); row++) {
        const head = store.getInt(row, RecordPart.Head)
        if (head === plainHead) continue
        const format = formatIdAt(store, row)
        isPlain[format] ??= isPlainFormat(format)
        const text = textIdAt(store, row)
        if (!isPlain[format] || (text > 0 && typeof sharedStrings.get(text) !== 'string')) rows.add(row)
        else if (text === 0) plainHead = head
      }
    }
    return rows
  }
}

function isPlainFormat(id: number): boolean {
  const format = styleCache.getFormat(id)
  return (
    format === undefined || (format.align === undefined && (format.font ?? DefaultStyles.font) === DefaultStyles.font)
  )
}
