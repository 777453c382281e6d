/*
 * Repaints the overlay of a stage in one pass, starting from an empty canvas, so the order of the
 * calls is the order in which marks cover each other. Highlights and selected or composed text
 * come first, then the marks that need the edited page. `placeOf` supplies the position of the
 * page for the highlights and the outline at the cursor.
 */
import { platform } from '../../common/base/platform'
import { drawOverlay } from '../../common/drawing/control/overlay'
import { getEditedText } from '../../common/drawing/control/text/text-target'
import { getTouchAnswers } from '../../common/drawing/control/gestures/touch-answers'
import { drawHorizontalGuide, drawVerticalGuide } from '../../common/graphics/slide-guides'
import { drawHighlights, type OverlayPage } from '../../common/page/highlights'
import { drawCursorOutline } from '../../common/page/outline-track'
import { drawComposedText, drawSelectedText, drawTextHandles } from '../../common/page/selected-text'
import { drawingsOn } from '../model/slide-drawings'
import type { SlideStage } from './slide-stage'

/** Draws everything above a page: the selection, what is being dragged, and the buttons of empty placeholders. */
export function paintOverlay(stage: SlideStage): void {
  const { overlay, page, host, snapLines } = stage
  overlay.clearOverlay()
  // Comes before the check for a page, so that a slide view also forgets its edited shape when no
  // page is left.
  stage.followSelection?.()
  if (!page) return
  drawHighlights(overlay, [{ ...placeOf(stage), highlights: stage.highlights }])
  drawSelectedText(stage, overlay, stage.selection)
  drawComposedText(stage, overlay, stage.composedText)
  if (page !== host.editor.presentation.editedPage) return
  const { controller } = drawingsOn(page)
  const text = getEditedText(controller)
  if (text) drawCursorOutline(overlay, text, () => placeOf(stage))
  stage.paintOwnMarks?.()
  if (stage.showsFrames) {
    drawOverlay(controller, stage.drawer, 0)
    if (controller.isIdle) page.props.timing?.drawFrames?.(stage.drawer)
  }
  // The 0 only fills in for a missing coordinate. The checks for undefined decide what is drawn,
  // so a snap line at 0 still appears.
  const corner = stage.toScreen({ x: snapLines?.x ?? 0, y: snapLines?.y ?? 0 })
  if (snapLines?.x !== undefined) drawVerticalGuide(overlay, corner.x, { keepsOverlay: true })
  if (snapLines?.y !== undefined) drawHorizontalGuide(overlay, corner.y, { keepsOverlay: true })
  const { selection, transform } = getTouchAnswers(controller)
  if (selection && host.hasFingers && controller.isIdle) drawTextHandles(stage, overlay, selection, transform)
}

/** Returns the position of the page on the overlay, in device pixels. */
function placeOf(stage: SlideStage): OverlayPage {
  const { pixelRatio } = platform.screen
  const { x, y } = stage.toScreen({ x: 0, y: 0 })
  // The stage's scale is in layout pixels per mm. With a pixel ratio of 2, a corner at 30 layout
  // pixels lies at 60 here, and the scale doubles too.
  const scale = stage.place.scale * pixelRatio
  return { left: x * pixelRatio, top: y * pixelRatio, scaleX: scale, scaleY: scale }
}
