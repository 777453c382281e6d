import { EventBus } from '../../common/base/event-bus'
import type { FontRecord } from '../../common/libfont/font-types'
import { DefaultStyles } from '../format/style-cache'
import { SheetCoEditing } from '../model/co-editing/sheet-co-editing'
import type { Workbook } from '../model/workbook'
import type { Worksheet } from '../model/worksheet'
import { cellsChanged } from './sheet/automatic-row-heights'
import { SheetGridView } from './sheet/sheet-grid-view'
import { initMetrics } from './sheet/sheet-metrics'
import { linesChanged, viewSettingChanged } from './sheet/sheet-updates'
import { measureDefaultFont } from './text/default-font-metrics'
import { ContextUnit, DrawingContext } from './text/drawing-context'
import { shownFont } from './text/shown-font'
import type { SheetViewOwner, ViewBus } from './view-events'

/** Canvases of the same size, stacked in this order with `cells` at the bottom. */
interface SheetCanvases {
  readonly cells?: HTMLCanvasElement
  readonly markers?: HTMLCanvasElement
  readonly highlight?: HTMLCanvasElement
  readonly overlay?: HTMLCanvasElement
}

/** Owner of a sheet view that isn't part of a workbook view, for rendered images and for tests. */
export class LoneSheetOwner implements SheetViewOwner {
  readonly workbook: Workbook
  readonly bus: ViewBus = new EventBus()
  readonly coEditing = new SheetCoEditing()
  readonly cellContext: DrawingContext
  readonly overlayContext: DrawingContext | undefined
  readonly commentContexts: SheetViewOwner['commentContexts']
  readonly defaultFont: Readonly<FontRecord>
  readonly cellPadding: number
  isPrintPreview = false
  readonly isDrawingSelected = false
  readonly isPickingReferences = false

  /** The default font must be loaded. */
  constructor(workbook: Workbook, { cells, overlay, markers, highlight }: SheetCanvases = {}) {
    this.workbook = workbook
    this.defaultFont = shownFont(DefaultStyles.font).record
    const { digitWidth, cellPadding } = measureDefaultFont(this.defaultFont)
    workbook.maxDigitWidth = digitWidth
    this.cellPadding = cellPadding
    const contextOf = (canvas: HTMLCanvasElement | undefined) =>
      new DrawingContext({ units: ContextUnit.Pixels, font: this.defaultFont, canvas })
    this.cellContext = contextOf(cells)
    this.overlayContext = overlay && contextOf(overlay)
    this.commentContexts =
      markers && highlight ? { markers: contextOf(markers), highlight: contextOf(highlight) } : undefined
  }

  /** Creates a view of the sheet that follows changes in the workbook. Only one sheet can be shown at a time. */
  openSheet(sheet: Worksheet): SheetGridView {
    const view = new SheetGridView(sheet, this)
    initMetrics(view)
    const { eventBus } = this.workbook
    eventBus.handle('cleanCellCache', (id, ranges) => {
      if (id === sheet.id) cellsChanged(view, ranges)
    })
    eventBus.handle('linesChanged', (id, first) => {
      if (id === sheet.id) linesChanged(view, first)
    })
    eventBus.handle('changeSheetViewSettings', (id, kind) => {
      if (id === sheet.id) viewSettingChanged(view, kind)
    })
    return view
  }

  setZoom(zoom: number): void {
    this.cellContext.setZoom(zoom)
    this.overlayContext?.setZoom(zoom)
  }
}
