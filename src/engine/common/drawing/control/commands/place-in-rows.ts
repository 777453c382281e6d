import type { Point } from '../../../graphics/matrix-2d'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { scaleDrawing, type Room } from './fit-drawing'
import { moveBy } from './pasted-copies'

/** Distance between new drawings below or beside each other, in mm. */
export const gap = 5

/**
 * Places drawings in the middle of a page or of another area so that none covers another: below each other if there is
 * room, or else in the rows in which they have to be reduced least.
 */
export function placeInRows(
  drawings: readonly GraphicObjectBase[],
  { x: left = 0, y: top = 0, width, height }: Room & Partial<Point>,
): void {
  for (const drawing of drawings) drawing.recalculate()
  const layouts = drawings.map((_, i) => {
    const rows = inRowsOf(i + 1, drawings)
    const all = { width: Math.max(...rows.map(row => row.width)), height: lengthWithGaps(rows.map(row => row.height)) }
    return { rows, all, factor: Math.min(1, width / all.width, height / all.height) }
  })
  const { rows, all, factor } = layouts.reduce((best, layout) => (layout.factor > best.factor ? layout : best))
  let y = top + (height - all.height * factor) / 2
  for (const row of rows) {
    let x = left + (width - row.width * factor) / 2
    for (const drawing of row.drawings) {
      if (factor < 1) scaleDrawing(drawing, factor)
      drawing.recalculate()
      moveBy(drawing, x - drawing.x, y + (row.height * factor - drawing.extY) / 2 - drawing.y)
      x += drawing.extX + gap * factor
    }
    y += (row.height + gap) * factor
  }
}

/** Splits the drawings into rows of `count`, with the size of each row in mm. */
function inRowsOf(count: number, drawings: readonly GraphicObjectBase[]) {
  return Array.from({ length: Math.ceil(drawings.length / count) }, (_, i) => {
    const row = drawings.slice(i * count, (i + 1) * count)
    const width = lengthWithGaps(row.map(({ extX }) => extX))
    return { drawings: row, width, height: Math.max(...row.map(({ extY }) => extY)) }
  })
}

const lengthWithGaps = (lengths: readonly number[]): number => lengths.reduce((sum, length) => sum + length + gap, -gap)
