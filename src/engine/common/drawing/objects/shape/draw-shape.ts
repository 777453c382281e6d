import type { RendererBase } from '../../../graphics/renderer-base'
import { ShapePainter } from '../../../graphics/shape-painter'
import { drawTextBody } from '../../shape-text/shape-text-drawing'
import { isHidden } from '../drawing-hit-tests'
import { drawLocks } from '../drawing-locks'
import type { GraphicObjectBase } from '../graphic-object-base'
import type { Shape } from './shape'
import type { Paint } from '../picture/render-to-texture'
import { penWidth, type ShapeShadow } from './shape-appearance'

/** Draws a shape with its shadow and text. The shape must have been recalculated. */
export function drawShape(shape: Shape, renderer: RendererBase): void {
  drawInPlace(shape, renderer, () => {
    paintShadow(shape, renderer)
    paintOutline(shape, renderer)
    if (!renderer.skipsText) drawTextBody(shape, renderer)
  })
}

/** Draws only the shadow of a shape. */
export function drawShadow(shape: Shape, renderer: RendererBase): void {
  drawInPlace(shape, renderer, () => paintShadow(shape, renderer))
}

/** Draws a shape without its shadow and text. `paint` replaces its fill and line. */
export function drawOutline(shape: Shape, renderer: RendererBase, paint?: Paint): void {
  drawInPlace(shape, renderer, () => paintOutline(shape, renderer, paint))
}

/**
 * Calls `paint` with the renderer set to the transform of the drawing, marks the drawing if it is locked, and restores
 * the renderer. Hidden, deleted and off-screen drawings are skipped. If the renderer has an `objectDrawer`, that
 * function is called instead of `paint`.
 */
export function drawInPlace(drawing: GraphicObjectBase, renderer: RendererBase, paint: () => void): void {
  if (drawing.deleted || isHidden(drawing) || isOutside(drawing, renderer)) return
  if (renderer.objectDrawer) {
    renderer.objectDrawer(drawing)
    return
  }
  const clip = renderer.kind === 'bounds' ? undefined : drawing.parent?.getClipRect?.(drawing)
  renderer.saveState()
  try {
    if (clip) {
      renderer.transform(1, 0, 0, 1, 0, 0)
      renderer.addClipRect(clip.left, clip.top, clip.right - clip.left, clip.bottom - clip.top)
    }
    renderer.setTransformMatrix(drawing.transform)
    renderer.setIntegerGrid(false)
    paint()
    drawLocks(drawing, renderer, drawing.transform)
  } finally {
    renderer.restoreState()
  }
}

function isOutside(drawing: GraphicObjectBase, { visibleArea: area }: RendererBase): boolean {
  if (!area) return false
  const { left, top, right, bottom } = drawing.boundsWithText
  const shadow = 'shadow' in drawing ? (drawing as Shape).shadow : undefined
  const reach = penWidth(drawing) + (shadow ? Math.hypot(shadow.x, shadow.y) + shadow.blur : 0)
  return (
    left - reach > area.right || right + reach < area.left || top - reach > area.bottom || bottom + reach < area.top
  )
}

function paintOutline(shape: Shape, renderer: RendererBase, { brush, pen }: Paint = shape): void {
  const ownLine = shape.parent?.getOwnLine?.(shape)
  new ShapePainter(renderer, shape, brush, pen, { ownLine }).draw(shape.calculatedGeometry)
}

function paintShadow(shape: Shape, renderer: RendererBase): void {
  if (!shape.shadow) return
  const { x, y, blur, color, turnsWithShape }: ShapeShadow = shape.shadow
  const { a, b, c, d } = shape.transform
  const offset = turnsWithShape ? { x: a * x + c * y, y: b * x + d * y } : { x, y }
  renderer.setShadow({ ...offset, blur, color })
  paintOutline(shape, renderer)
  renderer.setShadow()
}
