/** Shows drawings above the texts and borders of cells, on the screen and on paper. */
import { shapeFields } from '../../../common/drawing/objects/drawing-props'
import { CanvasGraphics } from '../../../common/graphics/canvas-graphics'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import { anchorOf } from '../../model/drawings/sheet-drawings'
import { registerSheetLayer, SheetLayerLevel } from '../sheet-painting/sheet-layer'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import type { DrawingContext } from '../text/drawing-context'
import { DrawingIndex } from './drawing-index'
import { gridPlaces } from './grid-places'
import { SheetDrawingArea } from './sheet-drawing-area'
import { findDrawingObjects, type SheetDrawingObjects } from './sheet-drawing-objects'
import { drawSheetOverlay } from './sheet-overlay'

registerSheetLayer({
  level: SheetLayerLevel.Drawings,
  draw(view, pane, context) {
    const { renderer } = context
    if (!renderer || view.model.drawings.list.length === 0) return
    const area = new SheetDrawingArea(view, pane)
    const objects = context === view.cellCanvas ? findDrawingObjects(view) : undefined
    if (objects && renderer instanceof CanvasGraphics) drawOnScreen(objects, area, renderer)
    else drawOnPaper(view, area, context, renderer)
  },
  lastCell(view) {
    const { drawings } = view.model
    const { list, places } = drawings
    if (list.length === 0) return undefined
    // Row heights differ on paper, so a drawing that keeps its size can end in another row there.
    drawings.places = gridPlaces(view)
    try {
      const end = { row: 0, column: 0 }
      for (const drawing of list) {
        const anchor = anchorOf(drawing)
        if (anchor.isHidden) continue
        const { row, column } = anchor.lastCell
        end.row = Math.max(end.row, row)
        end.column = Math.max(end.column, column)
      }
      return end
    } finally {
      drawings.places = places
    }
  },
  drawOverlay(view, pane) {
    findDrawingObjects(view)?.view.drawArea(new SheetDrawingArea(view, pane))
  },
  finishOverlay(view) {
    const objects = findDrawingObjects(view)
    if (objects) drawSheetOverlay(objects)
  },
  moveLines: view => findDrawingObjects(view)?.linesMoved(),
})

/**
 * Draws the visible drawings. The origin of the renderer is moved to that of the sheet, so that the drawings don't
 * change while the sheet scrolls.
 */
function drawOnScreen(objects: SheetDrawingObjects, area: SheetDrawingArea, renderer: CanvasGraphics): void {
  const { visibleArea } = area
  const shown = objects.layOutIn(visibleArea)
  if (shown.length === 0) return
  const before = renderer.visibleArea
  renderer.saveState()
  renderer.setOrigin(area.origin.x, area.origin.y)
  renderer.visibleArea = visibleArea
  try {
    for (const drawing of shown) drawing.draw(renderer)
  } finally {
    renderer.visibleArea = before
    renderer.setOrigin(0, 0)
    renderer.restoreState()
  }
}

/**
 * Draws with the positions that cells have on paper. Afterwards, the drawings get back their positions on the screen.
 */
function drawOnPaper(
  view: SheetGridView,
  area: SheetDrawingArea,
  context: DrawingContext,
  renderer: RendererBase,
): void {
  const { drawings } = view.model
  const { places } = drawings
  drawings.places = gridPlaces(view)
  drawings.drawingTransform = context.matrixFrom(area.origin.x, area.origin.y)
  const shown = new DrawingIndex(drawings).findIn(area.visibleArea)
  const frames = shown.map(({ props }) => props.spPr.xfrm)
  try {
    for (const drawing of shown) {
      if (drawing.props.clientData.fPrintsWithSheet === false) continue
      anchorOf(drawing).place()
      drawing.recalculate()
      drawing.updateTransformMatrix()
      drawing.draw(renderer)
    }
  } finally {
    drawings.drawingTransform = undefined
    drawings.places = places
    shown.forEach((drawing, index) => {
      shapeFields.xfrm.put(drawing, frames[index]!)
      anchorOf(drawing).place()
      drawing.recalculate()
      drawing.updateTransformMatrix()
    })
  }
}
