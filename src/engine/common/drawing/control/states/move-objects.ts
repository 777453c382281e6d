import type { Point } from '../../../graphics/matrix-2d'
import { DrawingBounds } from '../../geometry/drawing-bounds'
import { getLock } from '../../objects/drawing-locks'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import type { GraphicObjectsController } from '../controller'
import { getBoundsOfList, getCornerBounds } from '../selection/selection-bounds'
import { addConnectorTracks } from '../gestures/handle-gestures'
import type { DrawingOwner } from '../owner'
import { DrawingPointerState, type DrawingPointer, type PressPlace } from '../gestures/pointer-state'
import { getSelectedDrawings, isObjectProtected } from '../selection/selection'
import { withoutFollowingLines, type FollowingLines } from '../connectors/attached-ends'
import { CMoveTrack } from '../tracks/move'
import { commitTracks } from './commit-tracks'
import type { PressedDrawing } from './pre-move'
import { findSnapLines, type SnapLines } from './snap-lines'

/**
 * Creates and activates tracks for the selected drawings that can be moved, and for connectors attached to them. The
 * connectors `lines` only follow. Returns the tracks of the drawings.
 */
export function startMoveTracks(controller: GraphicObjectsController, lines?: FollowingLines): readonly CMoveTrack[] {
  const drawings = isObjectProtected(controller) ? [] : withoutFollowingLines(getSelectedDrawings(controller), lines)
  const tracks = drawings.filter(drawing => getLock(drawing, 'noMove') !== true).map(drawing => new CMoveTrack(drawing))
  controller.pendingTracks = tracks
  addConnectorTracks(controller)
  controller.startPendingTracks()
  return tracks
}

/** Starts dragging the pressed drawing together with all other selected ones. */
export function startMove(
  controller: GraphicObjectsController,
  start: PressedDrawing,
  { pointer, x, y, page }: PressPlace,
): void {
  const tracks = startMoveTracks(controller)
  if (tracks.length === 0) return
  controller.setPointerState(new CMoveObjectsState(controller, { start, tracks }))
  controller.pointerState.pointerMove(pointer, x, y, page)
}

/**
 * State while drawings, or members of a group, follow the pointer. Afterwards the group's box is adapted to its
 * members.
 */
class CMoveObjectsState extends DrawingPointerState {
  private readonly start: Pick<PressedDrawing, 'x' | 'y' | 'page'>
  private readonly tracks: readonly CMoveTrack[]
  /** Bounds of all dragged drawings when the drag began. */
  private readonly bounds: Readonly<DrawingBounds>
  private readonly limit: MovementLimit
  private snapLines: { readonly page: number; readonly lines: SnapLines } | undefined = undefined

  constructor(
    controller: GraphicObjectsController,
    {
      start,
      tracks,
    }: { readonly start: Pick<PressedDrawing, 'x' | 'y' | 'page'>; readonly tracks: readonly CMoveTrack[] },
  ) {
    super(controller)
    this.start = start
    this.tracks = tracks
    const drawings = tracks.map(({ drawing }) => drawing)
    this.bounds = getBoundsOfList(drawings)?.union ?? new DrawingBounds()
    this.limit = getMovementLimit(controller.owner, drawings)
  }

  override pointerMove(pointer: DrawingPointer, x: number, y: number, page: number): void {
    const { controller, start, tracks } = this
    if (!pointer.isPressed) return this.pointerUp()
    const { view } = controller.owner
    const { dx, dy, lineX, lineY } = this.snappedMovement(x - start.x, y - start.y, page)
    const mayLeavePage = controller.owner.drawingsLeavePages !== false
    for (const track of tracks) track.track(dx, dy, mayLeavePage ? page : track.page)
    for (const track of controller.activeTracks) track.follow?.()
    controller.redrawOverlay()
    if (lineX !== undefined || lineY !== undefined) view?.showSnapLines?.(page, lineX, lineY)
    view?.scrollAtEdge?.({ x, y, page })
  }

  override pointerUp(): void {
    commitTracks(this.controller, 'move')
  }

  /**
   * Returns the movement after snapping to other drawings and to the edges of a sheet, with the lines that it snaps to.
   */
  private snappedMovement(
    dx: number,
    dy: number,
    page: number,
  ): { dx: number; dy: number; lineX: number | undefined; lineY: number | undefined } {
    const { left, top, right, bottom } = this.bounds
    if (this.snapLines?.page !== page) this.snapLines = { page, lines: findSnapLines(this.controller, page) }
    const { lines } = this.snapLines
    const x = lines.snap('x', left + dx, right + dx)
    const y = lines.snap('y', top + dy, bottom + dy)
    const movement = this.limit({ x: dx + x.distance, y: dy + y.distance })
    return { dx: movement.x, dy: movement.y, lineX: x.line, lineY: y.line }
  }
}

/** Returns the part of a movement, in mm, by which drawings can be moved. */
type MovementLimit = (movement: Point) => Point

/**
 * Returns the limit that keeps drawings on their pages, or on a sheet right of the first column and below the first
 * row. Drawings that are already beyond an edge are not pushed back.
 */
export function getMovementLimit(owner: DrawingOwner, drawings: readonly GraphicObjectBase[]): MovementLimit {
  const { size, rightEdge } = owner
  if (size) return movement => movement
  const [leftward, upward, rightward, downward]: [number[], number[], number[], number[]] = [[], [], [], []]
  for (const drawing of drawings) {
    const { left, top, right, bottom } = getCornerBounds(drawing)
    const { width = Infinity, height = Infinity } = owner.getPageSize?.(drawing) ?? {}
    leftward.push(rightEdge === undefined ? Math.max(left, 0) : Infinity)
    upward.push(Math.max(top, 0))
    rightward.push(Math.max((rightEdge ?? width) - right, 0))
    downward.push(Math.max(height - bottom, 0))
  }
  const within = (distance: number, back: readonly number[], forth: readonly number[]): number =>
    Math.max(Math.min(distance, ...forth), -Math.min(...back))
  return ({ x, y }) => ({ x: within(x, leftward, rightward), y: within(y, upward, downward) })
}
