import type { Placement } from '../../common/drawing/control/owner'
import { transformFields } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { layOutToPage } from '../layout/layout-slices'
import { moveToPlace } from '../text/floating/drawing-moves'
import type { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import type { CParagraph } from '../text/paragraph/paragraph'
import { anchorPlaceAt, partInColumn, textPlaceAt, type PagePlace } from './anchors'
import { holderOf } from './drawing-holders'
import type { WordDrawingsManager } from './drawings-manager'

/**
 * Updates the text positions of drawings that were dragged, rotated or resized. Part of the undo step that ends the
 * drag.
 */
export function placeInDocument(
  manager: WordDrawingsManager,
  drawings: readonly GraphicObjectBase[],
  placement: Placement,
): void {
  const moved: { readonly holder: CParagraphDrawing; readonly place: PagePlace }[] = []
  for (const drawing of drawings) {
    const holder = holderOf(drawing)
    if (!holder) continue
    drawing.recalculate()
    const page = placement === 'move' ? drawing.selectionPage : holder.page
    const place = { x: drawing.x + drawing.posX, y: drawing.y + drawing.posY, page }
    // The position of a drawing is stored in its text and not in its transform.
    const { offX = 0, offY = 0 } = drawing.props.spPr.xfrm
    if (offX !== 0) transformFields.offX.set(drawing, 0)
    if (offY !== 0) transformFields.offY.set(drawing, 0)
    if (placement === 'resize') {
      holder.clearRelativeSize(true, true)
      holder.onDrawingResized()
    }
    if (!holder.isInline) moved.push({ holder, place })
    else if (placement === 'move') moveInText(manager, drawing, manager.pointerPlace ?? place)
  }
  for (const { holder, place } of moved) moveOnPage(manager, holder, place)
}

/** Whether a drawing is anchored in the part of the paragraph that is in the column at a point. */
function isHeldIn(
  { layout }: WordDrawingsManager,
  drawing: CParagraphDrawing,
  place: PagePlace,
  paragraph: CParagraph | undefined,
): boolean {
  const { page, column } = layout.getAnchorLayout(drawing) ?? {}
  if (!paragraph || paragraph !== drawing.paragraph || page !== place.page) return false
  return column?.left === partInColumn(paragraph, place)?.x
}

/** Moves an inline drawing to another place in the text. */
function moveInText({ document }: WordDrawingsManager, drawing: GraphicObjectBase, place: PagePlace): void {
  const holder = holderOf(drawing)
  const target = textPlaceAt(document, drawing, place)
  if (holder && target) moveToPlace(holder, target)
}

/**
 * Largest number of attempts to anchor a dropped drawing. Each time, the text around the drawing is laid out again,
 * which can move its anchor to another page or column.
 */
const mostAnchors = 4

/** Largest distance, in mm, at which a drawing counts as not moved. */
export const unmoved = 0.01

/**
 * Moves a floating drawing to a place on a page and anchors it to the paragraph at its upper left corner, unless its
 * anchor is locked.
 */
export function moveOnPage(manager: WordDrawingsManager, drawing: CParagraphDrawing, place: PagePlace): void {
  const { document, layout } = manager
  const { x, y, page } = place
  const { placement, page: before } = drawing
  const { PositionH, PositionV } = placement
  const isOnSamePage = page === before
  const directions = {
    horizontally: !isOnSamePage || Math.abs(x - drawing.x) > unmoved || !(PositionH?.Align || PositionH?.Percent),
    vertically: !isOnSamePage || Math.abs(y - drawing.y) > unmoved || !(PositionV?.Align || PositionV?.Percent),
  }
  // Drawings in text boxes and rotated cells stay there, because these have their own coordinate systems.
  if (drawing.drawingTransform) return layout.moveTo(drawing, place, directions)
  for (let attempt = 0; attempt < mostAnchors; attempt++) {
    const anchor = placement.Locked ? undefined : anchorPlaceAt(document, place)
    if (anchor && !isHeldIn(manager, drawing, place, anchor.run.paragraph)) moveToPlace(drawing, anchor)
    const layOut = (): void => {
      drawing.onChanged()
      layOutToPage(document, Math.max(before, page))
    }
    layout.draggedPlaces.set(drawing, { x, y })
    try {
      layOut()
    } finally {
      layout.draggedPlaces.delete(drawing)
    }
    layout.moveTo(drawing, place, directions)
    // The text can move when the drawing is no longer held in place.
    layOut()
    if (placement.Locked || isHeldIn(manager, drawing, place, drawing.paragraph)) return
  }
}
