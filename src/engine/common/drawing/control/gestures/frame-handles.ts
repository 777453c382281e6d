import type { Point } from '../../../graphics/matrix-2d'
import type { TrackDrawer } from '../../../graphics/track-drawer'
import { drawAdjustments } from '../../geometry/adjust-handles'
import { canRotate, getLock } from '../../objects/drawing-locks'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { hitDistances, setPixelSize } from '../../geometry/hit-distances'
import { Shape } from '../../objects/shape/shape'
import { CShapeGroup } from '../../objects/shape/shape-group'
import type { GraphicObjectsController } from '../controller'
import { handleSides, rotationHandleIndex, type HandleIndex } from './handle-directions'
import { getSelectedDrawings, isObjectProtected } from '../selection/selection'

/** A point by which a drawing can be resized or rotated, in mm in the drawing's own coordinates. */
export interface FrameHandle extends Point {
  readonly index: HandleIndex | typeof rotationHandleIndex
}

// The lengths below are in layout pixels.

/** Length from which a side has a handle in its middle. */
const leastSideWithMiddle = 40
/**
 * Width and height from which a drawing has handles in the middle of its sides. On flatter drawings, such as a text box
 * of one line, these handles would cover the text, and the place where a finger presses to move the drawing.
 */
const leastWithSides = 30
/** Size below which handles reach less far into a drawing than outwards, so that a press inside can move it. */
const leastSizeWithInside = 60
/** Largest distance at which a press inside a small drawing hits a handle. It is half the drawn width of a handle. */
const reachInsideSmall = 5

/** Returns the handles that the locks of a drawing allow. Lines have one at each end. */
export function getFrameHandles(drawing: GraphicObjectBase): readonly FrameHandle[] {
  const { extX, extY, kind, parent } = drawing
  // While text in a table is edited, the table has its own handles, and these ones would cover its cells.
  if (kind === 'tableFrame' && parent?.isTextTarget?.(drawing)) return []
  const handles: FrameHandle[] = []
  const isLine = kind === 'connector'
  const [least, flat] = [leastSideWithMiddle, leastWithSides].map(length => length * hitDistances.pixel) as [
    number,
    number,
  ]
  if (getLock(drawing, 'noResize') !== true) {
    for (const [handle, [sideX, sideY]] of handleSides.entries()) {
      const isShown = isLine
        ? handle === firstEnd || handle === lastEnd
        : (sideX !== 0 || (extX >= least && extY >= flat)) && (sideY !== 0 || (extY >= least && extX >= flat))
      const index = handle as HandleIndex
      if (isShown) handles.push({ index, x: ((sideX + 1) / 2) * extX, y: ((sideY + 1) / 2) * extY })
    }
  }
  if (!isLine && canRotate(drawing)) {
    handles.push({ index: rotationHandleIndex, x: extX / 2, y: -hitDistances.rotationHandle })
  }
  return handles
}

// Indexes of the handles at the two ends of a line
const firstEnd = 0
const lastEnd = 4

export interface FrameHandleHit {
  readonly drawing: GraphicObjectBase
  readonly handle: FrameHandle
  /** Distance from the pressed point, in mm. */
  readonly distance: number
}

/** Returns the handle nearest to a point on the page, or undefined if none is within reach. */
export function findFrameHandle(drawing: GraphicObjectBase, x: number, y: number): FrameHandleHit | undefined {
  const { invertTransform } = drawing
  if (!invertTransform) return undefined
  const [ownX, ownY] = [invertTransform.mapX(x, y), invertTransform.mapY(x, y)]
  const isInsideSmall = isSmall(drawing) && isInside(drawing, ownX, ownY)
  const reach = isInsideSmall ? reachInsideSmall * hitDistances.pixel : hitDistances.outline
  let found: FrameHandleHit | undefined
  for (const handle of getFrameHandles(drawing)) {
    const distance = Math.hypot(handle.x - ownX, handle.y - ownY)
    if (distance <= (found?.distance ?? reach)) found = { drawing, handle, distance }
  }
  return found
}

/** Whether a drawing is so small that its handles would cover it. */
export function isSmall({ kind, extX, extY }: GraphicObjectBase): boolean {
  const size = kind === 'connector' ? Math.hypot(extX, extY) : Math.min(extX, extY)
  return size < leastSizeWithInside * hitDistances.pixel
}

function isInside({ kind, extX, extY }: GraphicObjectBase, x: number, y: number): boolean {
  if (kind !== 'connector') return x > 0 && x < extX && y > 0 && y < extY
  // For a line, "inside" means between its ends.
  const along = x * extX + y * extY
  return along > 0 && along < extX * extX + extY * extY
}

/**
 * Draws frames and handles of the drawings selected on a page. Only frames are drawn if the drawings can't be changed.
 */
export function drawSelectionFrames(controller: GraphicObjectsController, drawer: TrackDrawer, page: number): void {
  setPixelSize(drawer.pixelSize)
  const { activeGroup } = controller
  const mayChange = !isObjectProtected(controller)
  const selected = getSelectedDrawings(controller).filter(({ selectionPage }) => selectionPage === page)
  if (activeGroup?.selectionPage === page) drawFrame(activeGroup, drawer, false)
  for (const drawing of selected) drawFrame(drawing, drawer, mayChange)
  const [only, ...others] = selected
  if (!only || others.length > 0 || !mayChange || getLock(only, 'noAdjustHandles') === true) return
  const { calculatedGeometry: outline, transform } = only
  if (outline) drawAdjustments(outline, drawer, transform, false)
  const { warp } = (only instanceof Shape && only.shownText) || {}
  if (warp) drawAdjustments(warp.outline, drawer, warp.transform, false)
}

function drawFrame(drawing: GraphicObjectBase, drawer: TrackDrawer, hasHandles: boolean): void {
  const handles = hasHandles ? getFrameHandles(drawing) : []
  drawer.drawFrame(drawing.transform, {
    width: drawing.extX,
    height: drawing.extY,
    hasBox: drawing.kind !== 'connector',
    isDashed: drawing instanceof CShapeGroup,
    handles: handles.filter(({ index }) => index !== rotationHandleIndex),
    rotationHandle: handles.find(({ index }) => index === rotationHandleIndex),
  })
}
