/**
 * Drawings on rotated pages. Their frames belong to the unrotated page. Before they are copied or placed below each
 * other, they are turned as the rotated page shows them. So copies are upright on every page.
 */
import type { Matrix2D, Point } from '../../common/graphics/matrix-2d'
import { writeFrame } from '../../common/drawing/control/commands/written-frame'
import { copyFrame } from '../../common/drawing/control/tracks/box-track'
import { normalizeAngle } from '../../common/drawing/format/rotation'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { turnInMillimetres } from '../document/page-transforms'
import type { CPdfPage } from '../document/pdf-page'

/** Gives drawings of a page the position and rotation with which they are shown there. */
export function turnAsShown(drawings: readonly GraphicObjectBase[], page: CPdfPage): void {
  turn(drawings, turnInMillimetres(page), page.rotation)
}

/** Turns drawings so that a page shows them with their present position and rotation. */
export function turnOntoPage(drawings: readonly GraphicObjectBase[], page: CPdfPage): void {
  turn(drawings, turnInMillimetres(page).inverse()!, -page.rotation)
}

/** Returns the upper left corner that the frame of a drawing has after `turnAsShown`, in mm. */
export function cornerAsShown(drawing: GraphicObjectBase, page: CPdfPage): Point {
  return turnedCorner(drawing, turnInMillimetres(page))
}

/** The middle of a frame turns with the page. The frame's own sides stay level, because its rotation is separate. */
function turnedCorner({ x, y, extX, extY }: GraphicObjectBase, matrix: Readonly<Matrix2D>): Point {
  const [middleX, middleY] = [x + extX / 2, y + extY / 2]
  return { x: matrix.mapX(middleX, middleY) - extX / 2, y: matrix.mapY(middleX, middleY) - extY / 2 }
}

function turn(drawings: readonly GraphicObjectBase[], matrix: Readonly<Matrix2D>, degrees: number): void {
  if (degrees === 0) return
  for (const drawing of drawings) {
    drawing.recalculate()
    writeFrame(drawing, {
      ...copyFrame(drawing),
      ...turnedCorner(drawing, matrix),
      rot: normalizeAngle(drawing.rot + (degrees * Math.PI) / 180),
    })
    drawing.recalculate()
  }
}
