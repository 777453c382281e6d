import type { CBlockContainer } from '../../../word/blocks/block-container'
import { Matrix2D, type Point } from '../../graphics/matrix-2d'
import { isHidden } from '../objects/drawing-hit-tests'
import type { Shape } from '../objects/shape/shape'
import type { LaidOutText } from './laid-out-text'
import { isTextTarget, showsPrompt } from './shape-text-drawing'
import { textRect } from './text-frame'

// Points are in mm on the page.

function mapped(matrix: Readonly<Matrix2D> | undefined, x: number, y: number): Point | undefined {
  return matrix && { x: matrix.mapX(x, y), y: matrix.mapY(x, y) }
}

/** Whether a point is in the rectangle for the text of the shape. */
export function hitTextRect(shape: Shape, x: number, y: number): boolean {
  if (isHidden(shape) || !shape.textContent) return false
  const point = mapped(shape.invertTransform, x, y)
  if (!point) return false
  const { left, top, right, bottom } = textRect(shape)
  return point.x >= left && point.x <= right && point.y >= top && point.y <= bottom
}

/** Whether a press at a point sets the cursor in the text. */
export function hitTextArea(shape: Shape, x: number, y: number): boolean {
  if (shape.parent?.drawingParentKind === 'notes') return true
  if (isHidden(shape)) return false
  const isTarget = isTextTarget(shape)
  if ((showsPrompt(shape) || (shape.props.nonVisual.nvPr.ph && isTarget)) && hitTextRect(shape, x, y)) return true
  const { shownText } = shape
  // Warped letters are in different places than the text that is edited.
  if (shownText?.warp && !isTarget) return hitTextRect(shape, x, y)
  return shownText !== undefined && hitText(shownText, x, y)
}

function hitText({ transform, measured }: LaidOutText, x: number, y: number): boolean {
  const point = mapped(transform.inverse(), x, y)
  return point !== undefined && point.x >= 0 && point.x <= measured.width && point.y >= 0 && point.y <= measured.height
}

/** Returns the index of the column at a point, or the nearest column before it that isn't empty. */
export function columnAt({ columns, transform }: CBlockContainer, x: number, y: number): number {
  const point = mapped(transform ? transform.inverse() : new Matrix2D(), x, y)
  if (!point || columns.length < 2) return 0
  const inOrder = columns.map((page, index) => ({ page, index })).sort((a, b) => a.page.x - b.page.x)
  let found = inOrder.findIndex(({ page }, i) => {
    const next = inOrder[i + 1]?.page
    return !next || point.x < (page.xLimit + next.x) / 2
  })
  const isEmpty = (position: number): boolean => {
    const page = inOrder[position]?.page
    return page === undefined || page.last < page.first
  }
  while (found > 0 && isEmpty(found)) found--
  return inOrder[found]?.index ?? 0
}
