import type { Point } from '../../../graphics/matrix-2d'
import { DrawingBounds } from '../../geometry/drawing-bounds'
import { getLock } from '../../objects/drawing-locks'
import type { GraphicObjectsController } from '../controller'
import { getBoundsOfList } from '../selection-bounds'
import { addConnectorTracks } from '../handle-gestures'
import type { DrawingOwner } from '../owner'
import { DrawingPointerState, type DrawingPointer, type PressPlace } from '../pointer-state'
import { getSelectedDrawings, isObjectProtected } from '../selection'
import { withoutJoiningLines } from '../tied-ends'
import { CMoveTrack } from '../tracks/move'
import { commitTracks } from './commit-tracks'
import type { PressedDrawing } from './pre-move'
import { findSnapLines, type SnapLines } from './snap-lines'

/** Makes a track for each selected drawing that may move, and for the connectors tied to them. They are the active ones then. */
export function startMoveTracks(controller: GraphicObjectsController): readonly CMoveTrack[] {
  const drawings = isObjectProtected(controller) ? [] : withoutJoiningLines(getSelectedDrawings(controller))
  const tracks = drawings.filter(drawing => getLock(drawing, 'noMove') !== true).map(drawing => new CMoveTrack(drawing))
  controller.pendingTracks = tracks
  addConnectorTracks(controller)
  controller.startPendingTracks()
  return tracks
}

/** The pressed drawing is dragged, with all that are selected beside it. */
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

/** Drawings follow the pointer, or members of a group, around which the group's own box is put afterwards. */
class CMoveObjectsState extends DrawingPointerState {
  private readonly start: Pick<PressedDrawing, 'x' | 'y' | 'page'>
  private readonly tracks: readonly CMoveTrack[]
  /** Around all that is moved, as of the press. */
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

  /** Release. */
  override pointerUp(): void {
    commitTracks(this.controller, 'move')
  }

  /** The movement after the magnet and the edges of the sheet had their say. */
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

/** In front of the first row and column of a sheet there is nothing: what stands in `bounds` goes no further. */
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
