import { applyingToAll } from '../../../word/blocks/container-selection'
import { applyCopiedFormatting, clearFormatting, type CopiedFormatting } from '../../../word/blocks/format-commands'
import { isTextTarget } from '../shape-text/shape-text-drawing'
import { drawingFields, shapeFields } from './drawing-props'
import type { GraphicObjectBase } from './graphic-object-base'
import type { Shape } from './shape/shape'

/** Formatting copied from a drawing or a text, to be applied to others. */
interface CopiedLook extends CopiedFormatting {
  readonly drawing?: GraphicObjectBase
}

/**
 * Applies copied formatting to a shape and its text. Only the selected text changes if the text is being edited,
 * otherwise all of it.
 */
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
