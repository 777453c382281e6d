/*
 * Swaps the selected drawings for the shapes that a merge yields. The shared merge command hands
 * over the sources and results, and one action then does the whole replacement with change
 * tracking off. Position, page, wrapping and stacking are read from the sources while they are
 * still in the text. The new shapes are anchored next, and the sources are removed last.
 */
import { DrawingAction } from '../../common/drawing/control/commands/drawing-actions'
import { mergeSelection } from '../../common/drawing/control/commands/merge-shapes'
import { clearSelection, selectDrawing } from '../../common/drawing/control/selection/selection'
import { drawingFields, transformFields } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { Shape } from '../../common/drawing/objects/shape/shape'
import { runAction } from '../document/actions'
import { drawingGraphic } from '../text/floating/paragraph-drawing'
import { runWithoutTrackedRevisions } from '../text/props/track-changes-state'
import { anchorPlaceAt } from './anchors'
import { holderOf } from './drawing-holders'
import { floatingOrder, stackAt } from './drawing-order'
import { enterDrawings } from './drawing-selection'
import type { WordDrawingsManager } from './drawings-manager'
import { placementBeside } from './group-drawings'
import { anchorAtPoint, holderFor } from './insert-drawing'
import { removeDrawings } from './remove-drawings'

/**
 * Merges the selected shapes in place, without a tracked change. The new shapes float with the wrapping of the first
 * selected drawing.
 */
export function mergeShapes(manager: WordDrawingsManager, operation: unknown): Promise<boolean> {
  return mergeSelection(manager, operation, (sources, shapes) => {
    runAction(manager.document, DrawingAction.Merge, () =>
      runWithoutTrackedRevisions(() => replace(manager, sources, shapes)),
    )
    manager.redrawOverlay()
  })
}

function replace(manager: WordDrawingsManager, sources: readonly GraphicObjectBase[], shapes: readonly Shape[]): void {
  const { document } = manager
  const [first] = sources
  const holder = holderOf(first)
  const run = holder?.run
  // Without a holder in a run for the first source, there is no wrapping or fallback anchor to
  // take over, so the text stays as it is.
  if (!first || !holder || !run) return
  const page = first.selectionPage
  const placement = placementBeside(holder)
  const beside = { run, position: run.elements.indexOf(holder) }
  // Inline sources aren't in the floating order and get -1.
  const orderIndexes = sources.map(source => floatingOrder(document).findIndex(each => each === holderOf(source)))
  const holders = shapes.map(shape => {
    const { offX: x = 0, offY: y = 0 } = shape.getFrame()
    // The frame offset was read first, because the holder now carries the position on the page.
    transformFields.offX.set(shape, 0)
    transformFields.offY.set(shape, 0)
    drawingFields.deleted.set(shape, false)
    const drawing = holderFor(shape, placement)
    // The shape is assigned with a recorded change, so that undo detaches it again.
    drawing.graphic = undefined
    drawingGraphic.set(drawing, shape)
    anchorAtPoint(manager, drawing, anchorPlaceAt(document, { x, y, page }) ?? beside, { x, y, page })
    return drawing
  })
  removeDrawings(manager, sources)
  const front = Math.max(...orderIndexes)
  // Removing the sources shifts the order down. With sources at 1 and 4, the result is 4 + 1 - 2 =
  // 3, just above the remaining drawings that were below the front source. If no source floats,
  // there is no position to keep.
  stackAt(document, holders, front < 0 ? undefined : front + 1 - orderIndexes.filter(index => index >= 0).length)
  clearSelection(manager)
  for (const shape of shapes) selectDrawing(manager, shape, page)
  enterDrawings(manager)
}
