/** Shapes that are painted anew while they move: that costs a tenth of what their turned pictures would. */
import { c_oZylFill } from '../../common/base/constants/drawing-codes'
import type { CFillSpec } from '../../common/drawing/format/fills'
import { drawOutline, drawShadow } from '../../common/drawing/objects/draw-shape'
import type { Paint } from '../../common/drawing/objects/render-to-texture'
import { Shape } from '../../common/drawing/objects/shape'
import type { CanvasGraphics } from '../../common/graphics/canvas-graphics'
import type { Matrix2D } from '../../common/graphics/matrix-2d'
import { isVisible } from '../../common/graphics/shape-painter'
import { nameDrawing, type NamedDrawing } from './animation-textures'
import { textOf } from './split-text'

/** What of a shape is no outline in colours, and so keeps its pictures. */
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

/** An outline in colours, which throws the same shadow as ever. */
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
