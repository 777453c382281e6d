import { EventBus } from '../../common/base/event-bus'
import type { FontRecord } from '../../common/libfont/font-types'
import { DefaultStyles } from '../format/style-cache'
import type { CellRectangle } from '../model/cell-rectangle'
import { SheetCoEditing } from '../model/co-editing/sheet-co-editing'
import type { Workbook } from '../model/workbook'
import { measureDefaultFont } from './text/default-font-metrics'
import { ContextUnit, DrawingContext } from './text/drawing-context'
import { shownFont } from './text/shown-font'
import type { SheetViewOwner, ViewBus } from './view-events'

/** Holds the pictures of sheets where there is no workbook view, as for pictures and tests. */
export class LoneSheetOwner implements SheetViewOwner {
  readonly workbook: Workbook
  readonly bus: ViewBus = new EventBus()
  readonly coEditing = new SheetCoEditing()
  readonly cellContext: DrawingContext
  readonly overlayContext: DrawingContext | undefined
  readonly defaultFont: Readonly<FontRecord>
  readonly cellPadding: number
  isPrintPreview = false
  readonly isDrawingSelected = false
  readonly isPickingReferences = false
  /** What was drawn elsewhere of these cells is out of date. */
  onDependentCells: ((ranges: readonly CellRectangle[]) => void) | undefined

  /** The default font has to be there. */
  constructor(workbook: Workbook, canvas?: HTMLCanvasElement, overlay?: HTMLCanvasElement) {
    this.workbook = workbook
    this.defaultFont = shownFont(DefaultStyles.font).record
    const { digitWidth, cellPadding } = measureDefaultFont(this.defaultFont)
    workbook.maxDigitWidth = digitWidth
    this.cellPadding = cellPadding
    const options = { units: ContextUnit.Pixels, font: this.defaultFont }
    this.cellContext = new DrawingContext({ ...options, canvas })
    this.overlayContext = overlay && new DrawingContext({ ...options, canvas: overlay })
  }

  updateDependentDrawings(ranges: readonly CellRectangle[]): void {
    this.onDependentCells?.(ranges)
  }
}
