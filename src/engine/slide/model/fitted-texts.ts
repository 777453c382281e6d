import { TextAutofit } from '../../common/base/constants/drawing-codes'
import { withMembers } from '../../common/drawing/control/commands/grouping'
import { fitShape } from '../../common/drawing/control/text/text-commands'
import { CTextAutofit } from '../../common/drawing/format/text-body-properties'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { getBodyProps } from '../../common/drawing/shape-text/body-props'
import { isTextTarget } from '../../common/drawing/shape-text/shape-text-drawing'
import { setAutofit } from '../../common/drawing/shape-text/text-autofit'
import { isTextEmpty } from '../../word/blocks/text-queries'
import type { Slide } from './slide'
import { drawingsOn } from './slide-drawings'

/**
 * Shrinks the texts of these drawings if they no longer fit, and resizes shapes that grow with their text. By default,
 * these are all drawings of the slide, with the members of groups. Must be called within an undo step.
 */
export function fitTexts(
  slide: Slide,
  drawings: Iterable<GraphicObjectBase> = slide.drawings.flatMap(withMembers),
): void {
  const { controller } = drawingsOn(slide)
  for (const drawing of drawings) {
    if (drawing instanceof Shape && hasAutofit(drawing)) fitShape(controller, drawing)
  }
}

function hasAutofit(shape: Shape): boolean {
  const { type = TextAutofit.noAutofit } = getBodyProps(shape).textFit ?? {}
  return type !== TextAutofit.noAutofit
}

/** Fits all texts of a slide to the fonts of a new theme. Must be called within an undo step. */
export function fitToFonts(slide: Slide): void {
  for (const drawing of slide.drawings) drawing.onThemeFontsChanged?.()
  fitTexts(slide)
}

/**
 * Notes which texts of a slide fit into their boxes, before the slide is scaled. The returned function fits the texts
 * to their new boxes. It also shrinks texts that aren't set to shrink, but not those that were too long before. Must be
 * called within an undo step.
 */
export function watchTextFit(slide: Slide): () => void {
  const fitting = slide.drawings
    // Diagrams fit their texts themselves.
    .flatMap(drawing => (drawing.kind === 'smartArt' ? [] : withMembers(drawing)))
    .filter(drawing => drawing instanceof Shape)
    .filter(shape => !hasAutofit(shape) && fitsText(shape))
  return () => {
    for (const shape of fitting) {
      if (!fitsText(shape)) setAutofit(shape, new CTextAutofit({ type: TextAutofit.normAutofit }))
    }
    fitTexts(slide)
  }
}

function fitsText(shape: Shape): boolean {
  shape.recalculate()
  const { shownText } = shape
  if (!shownText || shownText.warp || isTextEmpty(shownText.text)) return true
  return shownText.hasRoomForLetters(isTextTarget(shape))
}
