import { applyingToAll } from '../../../word/blocks/container-selection'
import { applyCopiedFormatting, clearFormatting, type CopiedFormatting } from '../../../word/blocks/format-commands'
import { isTextTarget } from '../shape-text/shape-text-drawing'
import { drawingFields, shapeFields } from './drawing-props'
import type { GraphicObjectBase } from './graphic-object-base'
import type { Shape } from './shape'

/** What somebody has copied to make other drawings and texts look the same. */
interface CopiedLook extends CopiedFormatting {
  readonly drawing?: GraphicObjectBase
}

/** Gives the shape the look, and its text: that which is selected, or all of it while the shape itself is. */
export function applyParagraphProps(shape: Shape, copied: CopiedLook): void {
  const { drawing, TextPr, ParaPr } = copied
  if (drawing) {
    const { style, spPr } = drawing.props
    drawingFields.style.set(shape, style)
    shapeFields.fill.set(shape, spPr.fill)
    shapeFields.ln.set(shape, spPr.ln)
    shapeFields.effectLst.set(shape, spPr.effectLst)
  }
  const { textContent: text } = shape
  if (!text) return
  const apply = (): void => {
    clearFormatting(text)
    if (TextPr || ParaPr) applyCopiedFormatting(text, copied)
  }
  if (isTextTarget(shape)) apply()
  else applyingToAll(text, apply)
}
