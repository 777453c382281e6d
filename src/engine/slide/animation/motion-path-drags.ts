/** Dragging motion paths: their line moves them, and the handles around them resize and rotate them. */
import type { GraphicObjectsController } from '../../common/drawing/control/controller'
import {
  getResizeCursor,
  handleSides,
  rotationHandleIndex,
  type HandleIndex,
} from '../../common/drawing/control/gestures/handle-directions'
import {
  DrawingPointerState,
  EventMode,
  isDrag,
  type DrawingPointer,
  type PointerAnswer,
  type PressPlace,
} from '../../common/drawing/control/gestures/pointer-state'
import { hitDistances } from '../../common/drawing/geometry/hit-distances'
import { Matrix2D, type Point } from '../../common/graphics/matrix-2d'
import type { TrackDrawer } from '../../common/graphics/track-drawer'
import type { PresentationEditor } from '../editor/presentation-editor'
import { selectEffects } from './effect-commands'
import type { MotionPathTrack } from './motion-path-track'

interface PathHandle extends Point {
  readonly index: HandleIndex | typeof rotationHandleIndex
}

/** Width or height, in mm, up to which a path counts as a straight line. */
const flat = 0.1
/** Smallest factor by which one drag can shrink a path. A path that became a point could not be enlarged again. */
const smallestFactor = 0.02

/**
 * Returns the handles of a path on the slide: the corners of its box, or the ends of a horizontal or vertical line, and
 * the rotation handle.
 */
function handlesOf({ bounds: { left, top, w, h } }: MotionPathTrack): readonly PathHandle[] {
  const handles: PathHandle[] = [{ index: rotationHandleIndex, x: left + w / 2, y: top - hitDistances.rotationHandle }]
  handleSides.forEach(([sideX, sideY], index) => {
    if ((sideX !== 0) !== w > flat || (sideY !== 0) !== h > flat) return
    handles.push({ index: index as HandleIndex, x: left + ((sideX + 1) / 2) * w, y: top + ((sideY + 1) / 2) * h })
  })
  return handles
}

export function drawPathFrame(track: MotionPathTrack, drawer: TrackDrawer): void {
  const { left, top, w: width, h: height } = track.bounds
  const handles = handlesOf(track).map(({ index, x, y }) => ({ index, x: x - left, y: y - top }))
  drawer.drawFrame(new Matrix2D().translate(left, top), {
    width,
    height,
    hasBox: true,
    isDashed: true,
    handles: handles.filter(({ index }) => index !== rotationHandleIndex),
    rotationHandle: handles.find(({ index }) => index === rotationHandleIndex),
  })
}

/** Returns the transform that a drag from one point to another applies to a path. */
type PathChange = (from: Point, to: Point) => Matrix2D

const move: PathChange = (from, to) => new Matrix2D().translate(to.x - from.x, to.y - from.y)

/** Returns a change that rotates the path around its centre. */
function turn({ bounds: { left, top, w, h } }: MotionPathTrack): PathChange {
  const [x, y] = [left + w / 2, top + h / 2]
  const angleOf = (point: Point): number => Math.atan2(point.y - y, point.x - x)
  return (from, to) =>
    new Matrix2D()
      .translate(-x, -y)
      .rotate(angleOf(to) - angleOf(from))
      .translate(x, y)
}

/** Returns a change that resizes the path. The side or corner opposite the handle stays in place. */
function resize({ bounds: { left, top, w, h } }: MotionPathTrack, handle: HandleIndex): PathChange {
  const [sideX, sideY] = handleSides[handle]
  const [x, y] = [left + ((1 - sideX) / 2) * w, top + ((1 - sideY) / 2) * h]
  const factor = (distance: number, side: number, length: number): number => {
    if (side === 0) return 1
    const factor = 1 + (distance * side) / length
    return Math.abs(factor) < smallestFactor ? smallestFactor : factor
  }
  return (from, to) =>
    new Matrix2D()
      .translate(-x, -y)
      .scale(factor(to.x - from.x, sideX, w), factor(to.y - from.y, sideY, h))
      .translate(x, y)
}

/**
 * Handles a press on a motion path: selects its effect, so that a key can remove it, and prepares a drag. `selected`
 * contains the effects whose paths have handles.
 */
export function pressMotionPath(
  editor: PresentationEditor,
  controller: GraphicObjectsController,
  tracks: readonly MotionPathTrack[],
  selected: ReadonlySet<number>,
  { x, y }: PressPlace,
): PointerAnswer {
  const press = (track: MotionPathTrack, change: PathChange, cursor: string): PointerAnswer => {
    if (controller.eventMode === EventMode.Cursor) return { objectId: '1', cursor, isHandle: true, takesFinger: true }
    selectEffects(controller, editor, new Set([track.effect]))
    controller.setPointerState(new DragPathState(controller, track, change, { x, y }))
    return true
  }
  const distanceOf = (handle: PathHandle): number => Math.hypot(handle.x - x, handle.y - y)
  const [nearest] = tracks
    .filter(({ effect }) => selected.has(effect))
    .flatMap(track => handlesOf(track).map(handle => ({ track, handle })))
    .sort((one, other) => distanceOf(one.handle) - distanceOf(other.handle))
  if (nearest && distanceOf(nearest.handle) <= hitDistances.outline) {
    const { track, handle } = nearest
    if (handle.index === rotationHandleIndex) return press(track, turn(track), 'crosshair')
    return press(track, resize(track, handle.index), getResizeCursor(handle.index))
  }
  const track = tracks.findLast(path => path.isHit({ x, y }))
  return track ? press(track, move, 'move') : false
}

class DragPathState extends DrawingPointerState {
  private readonly track: MotionPathTrack
  private readonly change: PathChange
  private readonly start: Point

  constructor(controller: GraphicObjectsController, track: MotionPathTrack, change: PathChange, start: Point) {
    super(controller)
    this.track = track
    this.change = change
    this.start = start
    controller.pendingTracks = [track]
  }

  private get isStarted(): boolean {
    return this.controller.activeTracks.includes(this.track)
  }

  override pointerMove(pointer: DrawingPointer, x: number, y: number): void {
    const { controller, track, change, start } = this
    if (!pointer.isPressed) return this.pointerUp()
    if (!this.isStarted) {
      if (!isDrag(pointer, x, y, start)) return
      controller.startPendingTracks()
    }
    track.track(change(start, { x, y }))
    controller.redrawOverlay()
  }

  override pointerUp(): void {
    const { controller, track, isStarted } = this
    controller.endGesture()
    if (isStarted) track.end()
    controller.redrawOverlay()
  }
}
