/*
 * Paints shapes and prepares the renderer for drawings of other kinds too. `drawInPlace` skips
 * what can't be seen, lets `objectDrawer` take over if there is one, and otherwise runs the given
 * paint step between saving and restoring the state. `drawShape` supplies that step for shapes.
 */
import type { RendererBase } from '../../graphics/renderer-base'
import { ShapePainter } from '../../graphics/shape-painter'
import { drawTextBody } from '../shape-text/shape-text-drawing'
import { isHidden } from './drawing-hit-tests'
import { drawLocks } from './drawing-locks'
import type { GraphicObjectBase } from './graphic-object-base'
import type { Shape } from './shape'
import { penWidth, type ShapeShadow } from './shape-appearance'

/** Draws a shape from what `recalculate` has found out. */
export function drawShape(shape: Shape, renderer: RendererBase): void {
  drawInPlace(shape, renderer, () => {
    const ownLine = shape.parent?.getOwnLine?.(shape)
    const painter = new ShapePainter(renderer, shape, shape.brush, shape.pen, { resetsDash: true, ownLine })
    const outline = shape.calculatedGeometry
    // The first pass casts the shadow. `paintShadow` then clears it, so the second pass and the
    // text cast none.
    if (shape.shadow) paintShadow(shape, renderer, shape.shadow, () => painter.draw(outline))
    painter.draw(outline)
    drawTextBody(shape, renderer)
  })
}

/**
 * What all drawings have in common: nothing is drawn of what nobody sees, the renderer has the transform of the drawing while
 * it is painted, and it is as before afterwards.
 */
export function drawInPlace(drawing: GraphicObjectBase, renderer: RendererBase, paint: () => void): void {
  if (drawing.deleted || isHidden(drawing) || isOutside(drawing, renderer)) return
  // This replaces the clipping and the lock frame as well as the painting.
  if (renderer.objectDrawer) {
    renderer.objectDrawer(drawing)
    return
  }
  const clip = renderer.kind === 'bounds' ? undefined : drawing.parent?.getClipRect?.(drawing)
  renderer.saveState()
  try {
    if (clip) {
      // The clip is in page coordinates, so it must be set before the transform of the drawing.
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
  const { left, top, right, bottom } = drawing.bounds
  const shadow = 'shadow' in drawing ? (drawing as Shape).shadow : undefined
  // With a pen width of 1, a shadow offset of (3, 4) and a blur of 2, the reach is 1 + 5 + 2 = 8.
  // A drawing exactly 8 away from the area is still drawn.
  const reach = penWidth(drawing) + (shadow ? Math.hypot(shadow.x, shadow.y) + shadow.blur : 0)
  return (
    left - reach > area.right || right + reach < area.left || top - reach > area.bottom || bottom + reach < area.top
  )
}

function paintShadow(
  { transform }: GraphicObjectBase,
  renderer: RendererBase,
  { x, y, blur, color, turnsWithShape }: ShapeShadow,
  paint: () => void,
): void {
  const { a, b, c, d } = transform
  // Only the linear part applies, as an offset has no position: with a = 0, b = 1, c = -1, d = 0,
  // (3, 0) becomes (0, 3).
  const offset = turnsWithShape ? { x: a * x + c * y, y: b * x + d * y } : { x, y }
  renderer.setShadow({ ...offset, blur, color })
  paint()
  renderer.setShadow()
}
