import type { Point } from '../../graphics/matrix-2d'
import type { TrackDrawer } from '../../graphics/track-drawer'
import { drawAdjustments } from '../geometry/adjust-handles'
import { canRotate, getLock } from '../objects/drawing-locks'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import { hitDistances } from '../geometry/hit-distances'
import { Shape } from '../objects/shape'
import { CShapeGroup } from '../objects/shape-group'
import type { GraphicObjectsController } from './controller'
import { handleSides, rotationHandleIndex, type HandleIndex } from './handle-directions'
import { getSelectedDrawings, isObjectProtected } from './selection'

/** A place to drag a drawing by, in its own coordinates, in mm. */
export interface FrameHandle extends Point {
  readonly index: HandleIndex | typeof rotationHandleIndex
}

// In layout pixels

/** Shorter sides have no handle in the middle. */
const leastSideWithMiddle = 40
/** On flatter drawings, such as a level stroke, two handles would lie on each other where fingers want to move it. */
const leastWithSides = 10
/** Of a smaller drawing the inside belongs to moving it. */
const leastSizeWithInside = 60

/** Those that the locks of the drawing leave. Lines have one at each end. */
export function getFrameHandles(drawing: GraphicObjectBase): readonly FrameHandle[] {
  const { extX, extY, kind, parent } = drawing
  // While a table is written in, its own handles stand around it, and these would cover its cells.
  if (kind === 'tableFrame' && parent?.isTextTarget?.(drawing)) return []
  const handles: FrameHandle[] = []
  const isLine = kind === 'connector'
  const [least, flat] = [leastSideWithMiddle, leastWithSides].map(length => length * hitDistances.pixel) as [
    number,
    number,
  ]
  if (getLock(drawing, 'noResize') !== true) {
    for (const [place, [sideX, sideY]] of handleSides.entries()) {
      const isShown = isLine
        ? place === firstEnd || place === lastEnd
        : (sideX !== 0 || (extX >= least && extY >= flat)) && (sideY !== 0 || (extY >= least && extX >= flat))
      const index = place as HandleIndex
      if (isShown) handles.push({ index, x: ((sideX + 1) / 2) * extX, y: ((sideY + 1) / 2) * extY })
    }
  }
  if (!isLine && canRotate(drawing)) {
    handles.push({ index: rotationHandleIndex, x: extX / 2, y: -hitDistances.rotationHandle })
  }
  return handles
}

/** The handles at which a line begins and ends. */
const [firstEnd, lastEnd] = [0, 4]

export interface FrameHandleHit {
  readonly drawing: GraphicObjectBase
  readonly handle: FrameHandle
  /** From the point, in mm. */
  readonly distance: number
}

/** The handle next to a point of the page, within reach. */
export function findFrameHandle(drawing: GraphicObjectBase, x: number, y: number): FrameHandleHit | undefined {
  const { invertTransform } = drawing
  if (!invertTransform) return undefined
  const [ownX, ownY] = [invertTransform.mapX(x, y), invertTransform.mapY(x, y)]
  if (isSmall(drawing) && isInside(drawing, ownX, ownY)) return undefined
  let found: FrameHandleHit | undefined
  for (const handle of getFrameHandles(drawing)) {
    const distance = Math.hypot(handle.x - ownX, handle.y - ownY)
    if (distance <= (found?.distance ?? hitDistances.outline)) found = { drawing, handle, distance }
  }
  return found
}

/** So small that handles would cover the drawing. */
export function isSmall({ kind, extX, extY }: GraphicObjectBase): boolean {
  const size = kind === 'connector' ? Math.hypot(extX, extY) : Math.min(extX, extY)
  return size < leastSizeWithInside * hitDistances.pixel
}

function isInside({ kind, extX, extY }: GraphicObjectBase, x: number, y: number): boolean {
  if (kind !== 'connector') return x > 0 && x < extX && y > 0 && y < extY
  // Between the ends of the line
  const along = x * extX + y * extY
  return along > 0 && along < extX * extX + extY * extY
}

/** The frames and handles of all that is selected on a page. Whoever may not change drawings sees the frames alone. */
export function drawSelectionFrames(controller: GraphicObjectsController, drawer: TrackDrawer, page: number): void {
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
