import type { Point } from '../../../graphics/matrix-2d'
import { DrawingBounds } from '../../geometry/drawing-bounds'
import { getLock } from '../../objects/drawing-locks'
import type { GraphicObjectsController } from '../controller'
import { getBoundsOfList } from '../selection/selection-bounds'
import { addConnectorTracks } from '../gestures/handle-gestures'
import type { DrawingOwner } from '../owner'
import { DrawingPointerState, type DrawingPointer, type PressPlace } from '../gestures/pointer-state'
import { getSelectedDrawings, isObjectProtected } from '../selection/selection'
import { withoutJoiningLines } from '../connectors/attached-ends'
import { CMoveTrack } from '../tracks/move'
import { commitTracks } from './commit-tracks'
import type { PressedDrawing } from './pre-move'
import { findSnapLines, type SnapLines } from './snap-lines'

/**
 * Creates and activates tracks for the selected drawings that can be moved, and for connectors attached to them.
 * Returns the tracks of the drawings.
 */
export function startMoveTracks(controller: GraphicObjectsController): readonly CMoveTrack[] {
  const drawings = isObjectProtected(controller) ? [] : withoutJoiningLines(getSelectedDrawings(controller))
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
    this.bounds = getBoundsOfList(tracks.map(({ drawing }) => drawing))?.union ?? new DrawingBounds()
  }

  override pointerMove(pointer: DrawingPointer, x: number, y: number, page: number): void {
    const { controller, start, tracks } = this
    if (!pointer.isPressed) return this.pointerUp()
    const { view } = controller.owner
    const { dx, dy, lineX, lineY } = this.held(x - start.x, y - start.y, page)
    for (const track of tracks) track.track(dx, dy, page)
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
  private held(
    dx: number,
    dy: number,
    page: number,
  ): { dx: number; dy: number; lineX: number | undefined; lineY: number | undefined } {
    const { left, top, right, bottom } = this.bounds
    if (this.snapLines?.page !== page) this.snapLines = { page, lines: findSnapLines(this.controller, page) }
    const { lines } = this.snapLines
    const x = lines.snap('x', left + dx, right + dx)
    const y = lines.snap('y', top + dy, bottom + dy)
    const way = keptOnSheet(this.controller.owner, this.bounds, { x: dx + x.way, y: dy + y.way })
    return { dx: way.x, dy: way.y, lineX: x.line, lineY: y.line }
  }
}

/** Limits the movement of `bounds` so that they don't go beyond the first row or column of a sheet. */
export function keptOnSheet(
  { size, rightEdge }: DrawingOwner,
  { left, top, right }: Readonly<DrawingBounds>,
  { x, y }: Point,
): Point {
  if (size) return { x, y }
  return {
    x: rightEdge === undefined ? Math.max(x, Math.min(-left, 0)) : Math.min(x, Math.max(rightEdge - right, 0)),
    y: Math.max(y, Math.min(-top, 0)),
  }
}
