import { clearSelection, selectDrawing } from '../../../common/drawing/control/selection/selection'
import { CNvCommonProps } from '../../../common/drawing/format/non-visual-properties'
import { drawingFields, nonVisualFields, transformFields } from '../../../common/drawing/objects/drawing-props'
import { AnchorKind } from '../../../common/drawing/objects/sheet-anchor'
import { DrawingAnchor } from '../../model/drawings/drawing-anchor'
import { SlicerShape } from '../../pivot/slicer/slicer-shape'
import { showSelected } from './insert-drawings'
import { drawingAreas } from './sheet-drawing-area'
import type { SheetDrawingObjects } from './sheet-drawing-objects'

/** Size of a new slicer, in mm. */
const size = { width: 50.8, height: 70.104 }
/** Distance, in mm, by which each of several slicers is placed below and beside the previous one. */
const cascadeStep = 10

/** Inserts a panel for each slicer in the middle of the visible area. Must be called in an action. */
export function addSlicerDrawings(objects: SheetDrawingObjects, names: readonly string[]): void {
  const { controller, sheetView } = objects
  if (!objects.canEdit || names.length === 0) return
  const scrolling = drawingAreas(sheetView).find(({ pane }) => !pane.hasFrozenColumns && !pane.hasFrozenRows)
  const { left = 0, top = 0, right = 0, bottom = 0 } = scrolling?.visibleArea ?? {}
  const x = Math.max(0, (left + right - size.width - cascadeStep * names.length) / 2)
  const y = Math.max(0, (top + bottom - size.height - cascadeStep * names.length) / 2)
  clearSelection(controller)
  const shapes = names.map((name, i) => {
    const shape = new SlicerShape()
    drawingFields.slicerName.set(shape, name)
    nonVisualFields.cNvPr.set(shape, new CNvCommonProps({ name }))
    transformFields.offX.set(shape, x + cascadeStep * i)
    transformFields.offY.set(shape, y + cascadeStep * i)
    transformFields.extX.set(shape, size.width)
    transformFields.extY.set(shape, size.height)
    shape.drawingBase = new DrawingAnchor(shape, { kind: AnchorKind.Absolute })
    objects.insertDrawing(shape)
    return shape
  })
  selectDrawing(controller, shapes.at(-1)!, 0)
  showSelected(objects)
}
