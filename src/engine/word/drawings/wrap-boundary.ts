/*
 * Prepares the selected floating drawing for editing its wrap polygon. Placement and polygon are
 * changed in one undo step, and the polygon is then calculated and made the active one, which
 * isn't part of that step.
 */
import { CTextWrapPolygon } from '../../common/drawing/format/text-wrap-polygon'
import { clearSelection, selectDrawing } from '../../common/drawing/control/selection/selection'
import { anchorFields, drawingWrapPolygon, WrapKind } from '../text/floating/paragraph-drawing'
import { runAction } from '../document/actions'
import { DocumentAction } from '../document/document-dfh'
import { CompatibilityMode } from '../text/props/text-constants'
import { holderOf } from './drawing-holders'
import type { WordDrawingsManager } from './drawings-manager'

/**
 * Shows handles on the wrap polygon of the selected drawing, if it is the only one and isn't inline. Its wrapping
 * becomes "tight" unless it is "through".
 */
export function editWrapBoundary(manager: WordDrawingsManager): void {
  const { document, selectedDrawings } = manager
  const [graphic, ...others] = selectedDrawings
  const drawing = holderOf(graphic)
  if (!graphic || others.length > 0 || !drawing || drawing.isInline) return
  // A document without a compatibility mode counts as newest. Older modes put the drawing behind
  // the text and the newest one in front, and the field is only set if it differs.
  const isOld = (document.compatibilityMode ?? CompatibilityMode.Newest) < CompatibilityMode.Newest
  runAction(document, DocumentAction.Drawings, () => {
    if (drawing.placement.WrapKind !== WrapKind.Through) anchorFields.WrapKind.set(drawing, WrapKind.Tight)
    if ((drawing.placement.BehindDoc ?? false) !== isOld) anchorFields.BehindDoc.set(drawing, isOld)
    // A drawing without a polygon gets an empty one, so that there is something to calculate
    // below.
    if (!drawing.wrapPolygon) drawingWrapPolygon.set(drawing, new CTextWrapPolygon())
  })
  drawing.wrapPolygon?.calculate(graphic)
  clearSelection(manager)
  selectDrawing(manager, graphic, drawing.page)
  manager.activeWrapPolygon = graphic
  manager.redrawOverlay()
}
