/** Paints shapes again while they move, which takes a tenth of the time that drawing their rotated pictures would. */
import { c_oZylFill } from '../../common/base/constants/drawing-codes'
import type { CFillSpec } from '../../common/drawing/format/fills'
import { drawOutline, drawShadow } from '../../common/drawing/objects/shape/draw-shape'
import type { Paint } from '../../common/drawing/objects/picture/render-to-texture'
import { Shape } from '../../common/drawing/objects/shape/shape'
import type { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import type { Matrix2D } from '../../common/graphics/matrix-2d'
import { isVisible } from '../../common/graphics/shape-painter'
import { nameDrawing, type NamedDrawing } from './animation-textures'
import { textOf } from './split-text'

/** The parts of a shape that are not painted again while it moves, but drawn from pictures. */
export interface PicturedPieces {
  readonly shadow: NamedDrawing | undefined
  readonly text: NamedDrawing | undefined
}

export function picturedPieces(shape: Shape): PicturedPieces {
  const { id, shadow, shownText } = shape
  return {
    shadow: shadow && nameDrawing(`${id} shadow`, renderer => drawShadow(shape, renderer)),
    text: shownText && textOf(shape, `${id} text`),
  }
}

const colorFills: ReadonlySet<unknown> = new Set([c_oZylFill.FILL_TYPE_SOLID, c_oZylFill.FILL_TYPE_GRADIENT])

/**
 * Whether a drawing is a shape of plain colours or gradients that can be painted again with `paint` without changing
 * its shadow.
 */
export function canBePainted(drawing: NamedDrawing, paint: Paint | undefined): drawing is Shape {
  if (!(drawing instanceof Shape)) return false
  const { brush, pen, shadow } = drawing
  if (shadow && paint && !(isOpaque(paint.brush) && isOpaque(brush))) return false
  return [brush, pen?.fill].every(fill => !isVisible(fill) || colorFills.has(fill?.type))
}

function isOpaque(fill: Readonly<CFillSpec> | undefined): boolean {
  const { type, transparent = 255 } = fill ?? {}
  return type === c_oZylFill.FILL_TYPE_SOLID && transparent === 255 && fill?.getRGBAColor()?.A === 255
}

export function paintMoved(
  graphics: CanvasGraphics,
  shape: Shape,
  pageTurn: Readonly<Matrix2D> | undefined,
  paint: Paint | undefined,
): void {
  const { pageTurn: turnBefore, visibleArea } = graphics
  Object.assign(graphics, { pageTurn, visibleArea: undefined })
  try {
    drawOutline(shape, graphics, paint)
  } finally {
    Object.assign(graphics, { pageTurn: turnBefore, visibleArea })
  }
}
