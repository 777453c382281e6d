import { getLock } from '../../objects/drawing-locks'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import type { GraphicObjectsController } from '../controller'
import type { PressPlace } from '../drawing-hooks'
import { addConnectorTracks } from '../handle-gestures'
import { DrawingPointerState, type DrawingPointer } from '../pointer-state'
import { getSelectedDrawings, isObjectProtected } from '../selection'
import { CMoveTrack } from '../tracks/move'
import { commitTracks } from './commit-tracks'
import type { PressedDrawing } from './pre-move'
import { findSnapLines, type SnapLines } from './snap-lines'

/** Makes a track for each selected drawing that may move, and for the connectors tied to them. They are the active ones then. */
export function startMoveTracks(controller: GraphicObjectsController): readonly CMoveTrack[] {
  const drawings = isObjectProtected(controller) ? [] : getSelectedDrawings(controller)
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
export class CMoveObjectsState extends DrawingPointerState {
  private readonly start: Pick<PressedDrawing, 'x' | 'y' | 'page'>
  private readonly tracks: readonly CMoveTrack[]
  /** Around all that is moved, as of the press. */
  private readonly bounds: { left: number; top: number; right: number; bottom: number }
  private snapLines: SnapLines | undefined = undefined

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
    this.bounds = boundsOf(tracks.map(({ drawing }) => drawing))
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
    const lines = (this.snapLines ??= findSnapLines(this.controller, page))
    const x = lines.snap('x', left + dx, right + dx)
    const y = lines.snap('y', top + dy, bottom + dy)
    const isOnSheet = this.controller.owner.size === undefined
    return {
      dx: isOnSheet ? Math.max(dx + x.way, Math.min(-left, 0)) : dx + x.way,
      dy: isOnSheet ? Math.max(dy + y.way, Math.min(-top, 0)) : dy + y.way,
      lineX: x.line,
      lineY: y.line,
    }
  }
}

function boundsOf(drawings: readonly GraphicObjectBase[]): {
  left: number
  top: number
  right: number
  bottom: number
} {
  const bounds = { left: Infinity, top: Infinity, right: -Infinity, bottom: -Infinity }
  for (const { transform, extX, extY } of drawings) {
    for (const [x, y] of [
      [0, 0],
      [extX, 0],
      [extX, extY],
      [0, extY],
    ] as const) {
      const [pageX, pageY] = [transform.mapX(x, y), transform.mapY(x, y)]
      bounds.left = Math.min(bounds.left, pageX)
      bounds.right = Math.max(bounds.right, pageX)
      bounds.top = Math.min(bounds.top, pageY)
      bounds.bottom = Math.max(bounds.bottom, pageY)
    }
  }
  return bounds
}
