import { TextAutofit } from '../../common/base/constants/drawing-codes'
import { fitShape } from '../../common/drawing/control/text/text-commands'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { CShapeGroup } from '../../common/drawing/objects/shape/shape-group'
import { getBodyProps } from '../../common/drawing/shape-text/body-props'
import type { Slide } from './slide'
import { drawingsOn } from './slide-drawings'

/**
 * Shrinks the texts of these drawings if they no longer fit, and resizes shapes that grow with their text. Must be
 * called within an undo step.
 */
export function fitTexts(slide: Slide, drawings: Iterable<GraphicObjectBase> = slide.drawings): void {
  const { controller } = drawingsOn(slide)
  for (const drawing of drawings) {
    if (!(drawing instanceof Shape)) continue
    const { type = TextAutofit.noAutofit } = getBodyProps(drawing).textFit ?? {}
    if (type !== TextAutofit.noAutofit) fitShape(controller, drawing)
  }
}

/** Fits all texts of a slide to the fonts of a new theme. Must be called within an undo step. */
export function fitToFonts(slide: Slide): void {
  for (const drawing of slide.drawings) drawing.onThemeFontsChanged?.()
  fitTexts(
    slide,
    slide.drawings.flatMap(drawing => (drawing instanceof CShapeGroup ? drawing.allDrawings : [drawing])),
  )
}
