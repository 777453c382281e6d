import { CellRectangle } from '../../model/cell-rectangle'
import type { Worksheet } from '../../model/worksheet'
import type { DrawingContext } from '../text/drawing-context'
import type { SheetViewOwner } from '../view-events'
import { ColumnRecords, RowRecords } from './line-records'

/**
 * The picture of one sheet on the canvas of the grid, which it shares with the other sheets. Positions are pixels of the canvas.
 * The work on it stands in the modules beside this one and in `sheet-drawing`, as functions that take the view first.
 */
export class SheetGridView {
  readonly model: Worksheet
  readonly bookView: SheetViewOwner

  // Where the parts of the picture lie. In a sheet from right to left, x counts from the right edge of the canvas.

  /** Where the first column and the first row begin: behind and below the headers. */
  cellsLeft = 0
  cellsTop = 0
  headersLeft = 0
  headersTop = 0
  /** Of the band with the row numbers; 0 when the sheet shows no headers. */
  headersWidth = 0
  /** Of the band with the column names. */
  headersHeight = 0
  /** Bands for groups of lines beside the headers; 0 without groups. */
  columnGroupsHeight = 0
  rowGroupsWidth = 0

  readonly columnRecords = new ColumnRecords()
  readonly rowRecords = new RowRecords()
  /** What shows in the part that scrolls; the last column and row perhaps only in part. */
  visibleCellRange = new CellRectangle(0, 0)

  // Sizes of lines without their own, at zoom 1

  defaultColumnWidthPx = 0
  defaultRowHeightPx = 0
  maxRowHeightPx = 0
  /** Of a text in the default font: pixels below its baseline. */
  defaultTextDescent = 0
  /** Of a blank in the default font. */
  spaceWidth = 0
  /** The same sizes at 96 pixels an inch, for printing. */
  maxDigitWidth96 = 0
  defaultColumnWidth96 = 0
  defaultRowHeightPt96 = 0

  /** The first column that was laid out again since the last pass. */
  lowestChangedColumn = Infinity
  /** A sum of `ScrollUpdate` values. */
  scrollUpdateFlags = 0
  /** The zoom changed while another sheet was shown. */
  needsZoomUpdate = false

  constructor(model: Worksheet, bookView: SheetViewOwner) {
    this.model = model
    this.bookView = bookView
  }

  get cellCanvas(): DrawingContext {
    return this.bookView.cellContext
  }

  /** For selections and guides; undefined where only pictures are made. */
  get overlayCanvas(): DrawingContext | undefined {
    return this.bookView.overlayContext
  }

  /** How many columns are laid out. */
  get columnCount(): number {
    return this.columnRecords.count
  }

  get rowCount(): number {
    return this.rowRecords.count
  }
}

/** Which scroll bars have another range. `WithCorrection`: what is scrolled of the first line counts too. */
export const ScrollUpdate = { Vertical: 1, Horizontal: 2, WithCorrection: 4 } as const
