import type { PageRect } from '../text/block-element'
import { placePiece } from '../text/cursor/cursor-point'
import type { CEquation } from './equation'
import type { CMathObject } from './objects/math-object'
import type { CMathSlot } from './slot/math-slot'
import { MathPiece } from './text/math-piece'

const nowhere: PageRect = { x: 0, y: 0, width: 0, height: 0, page: 0 }

/**
 * Returns the boxes of an equation or of a part of it, in mm. The equation has a box for each of its lines, as high as
 * the line. A part has one box, which never extends beyond its line. Before the first layout, there is one box of
 * zeros.
 */
export function getEquationElementBounds(equation: CEquation, element: CMathSlot | CMathObject): readonly PageRect[] {
  const { paragraph, lineRun, root } = equation
  if (!paragraph) return [nowhere]
  const boxes = new Map<number, PageRect>()
  for (const piece of lineRun.elements) {
    if (!(piece instanceof MathPiece) || (element !== root && element.piece !== piece)) continue
    const placed = placePiece(paragraph, equation, piece)
    const line = placed && paragraph.lines[placed.line]
    if (!placed || !line) continue
    const { x: left, baseline, page } = placed
    const [top, height] = [baseline - line.baseline + line.top, line.bottom - line.top]
    if (element !== root) {
      const ownTop = baseline + (element.itemKind === 'mathSlot' ? element.y - element.ascent : element.y)
      const isLower = height < element.height
      const [y, boxHeight] = isLower ? [top, height] : [ownTop, element.height]
      return [{ x: left + element.x, y, width: element.width, height: boxHeight, page }]
    }
    const before = boxes.get(placed.line)
    const x = Math.min(before?.x ?? left, left)
    const right = Math.max(before ? before.x + before.width : left, left + piece.width)
    boxes.set(placed.line, { x, y: top, width: right - x, height, page })
  }
  return boxes.size > 0 ? [...boxes.values()] : [nowhere]
}
