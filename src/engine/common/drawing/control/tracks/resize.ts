import type { Point } from '../../../graphics/matrix-2d'
import { CRelativeRect, type CPictureFillSpec } from '../../format/fills'
import { isNormalRotation } from '../../format/rotation'
import { getLock } from '../../objects/drawing-locks'
import { resetAutoFitOnResize, type ResizedSides } from '../../objects/drawing-size'
import { frameTransform, type DrawingFrame } from '../../objects/drawing-transform'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { getPictureFill, setPictureFill } from '../../objects/picture/image-ids'
import { fillOf } from '../../objects/picture/picture-shape'
import { getCornerBounds } from '../selection/selection-bounds'
import { getHandleByDirection, handleSides, type CardDirection, type HandleIndex } from '../gestures/handle-directions'
import { isSameLength } from '../commands/written-frame'
import { BoxTrack } from './box-track'

/** Width and height during a drag, in mm. A negative value means that the drawing is flipped. */
export interface DraggedSize {
  readonly width: number
  readonly height: number
}

/** Smallest width and height a drawing can be resized to, in mm. Smaller ones would be hard to find again. */
const smallest = 1

/** Resizes a drawing. The side or corner opposite the handle stays in place. */
export class CResizeTrack extends BoxTrack {
  readonly handle: HandleIndex

  constructor(drawing: GraphicObjectBase, direction: CardDirection) {
    super(drawing)
    this.handle = getHandleByDirection(drawing, direction)
  }

  /**
   * Whether the drawing is flipped when the handle is dragged past the opposite side. Groups stop at their smallest
   * size.
   */
  get canTurnOver(): boolean {
    return true
  }

  track({ width, height }: DraggedSize): void {
    const { before, frame, handle } = this
    const extX = this.allowed(width, before.extX)
    const extY = this.allowed(height, before.extY)
    const [sideX, sideY] = handleSides[handle]
    const middle = (length: number, old: number, side: number): number =>
      side === 0 ? old / 2 : side < 0 ? old - length / 2 : length / 2
    const [x, y] = [middle(extX, before.extX, sideX), middle(extY, before.extY, sideY)]
    const matrix = frameTransform(before)
    frame.extX = Math.abs(extX)
    frame.extY = Math.abs(extY)
    frame.flipH = before.flipH !== extX < 0
    frame.flipV = before.flipV !== extY < 0
    frame.x = matrix.mapX(x, y) - frame.extX / 2
    frame.y = matrix.mapY(x, y) - frame.extY / 2
    this.place()
  }

  /** Limits a length to the smallest allowed size. A drawing that was already smaller may keep its size. */
  private allowed(length: number, before: number): number {
    const least = this.drawing.kind === 'connector' ? 0 : Math.min(smallest, before)
    if (length < 0 && this.canTurnOver) return Math.min(length, -least)
    return Math.max(length, least)
  }

  protected override showParts(): void {
    const { parts, transform, frame } = this
    for (const { preview } of parts) {
      preview.transform.copyFrom(transform)
      preview.change(frame.extX, frame.extY)
      const picture = this.croppedPicture
      if (picture) preview.brush = fillOf(picture, this.drawing)
    }
  }

  /** Picture fill for the current frame while the picture is being cropped, otherwise undefined. */
  private get croppedPicture(): Readonly<CPictureFillSpec> | undefined {
    const { drawing, transform, frame } = this
    const { cropObject } = drawing
    const picture = cropObject && getPictureFill(drawing)
    const inverse = cropObject?.invertTransform
    if (!picture || !inverse || !(cropObject.extX > 0 && cropObject.extY > 0)) return undefined
    const toWhole = transform.copy().multiply(inverse)
    const [x1, x2] = [toWhole.mapX(0, 0), toWhole.mapX(frame.extX, frame.extY)]
    const [y1, y2] = [toWhole.mapY(0, 0), toWhole.mapY(frame.extX, frame.extY)]
    const cropped = picture.copy()
    cropped.srcRect = new CRelativeRect({
      l: (100 * Math.min(x1, x2)) / cropObject.extX,
      t: (100 * Math.min(y1, y2)) / cropObject.extY,
      r: (100 * Math.max(x1, x2)) / cropObject.extX,
      b: (100 * Math.max(y1, y2)) / cropObject.extY,
    })
    return cropped.share()
  }

  override end(): void {
    if (!this.isMoved) return
    const { drawing, frame, before } = this
    super.end()
    if (isSameLength(frame.extX, before.extX) && isSameLength(frame.extY, before.extY)) return
    const picture = this.croppedPicture
    if (picture) setPictureFill(drawing, picture)
    resetAutoFitOnResize(drawing, resizedSides(before, frame))
  }
}

/** Smallest change of a side that counts as intended, as a fraction of the change of the other side. */
const leastShare = 1 / 5

/** Returns which sides the user meant to change. A finger at a corner never moves exactly along one of them. */
function resizedSides(before: DrawingFrame, after: DrawingFrame): ResizedSides {
  const [width, height] = [Math.abs(after.extX - before.extX), Math.abs(after.extY - before.extY)]
  return { width: width > height * leastShare, height: height > width * leastShare }
}

/** Returns the size that a track must have for its handle to be at (x, y) on the page. */
function sizeAt(
  { drawing, handle, canTurnOver, before: { extX, extY } }: CResizeTrack,
  x: number,
  y: number,
  keepsProportions: boolean,
): DraggedSize {
  const { invertTransform } = drawing
  if (!invertTransform) return { width: extX, height: extY }
  const [sideX, sideY] = handleSides[handle]
  const [ownX, ownY] = [invertTransform.mapX(x, y), invertTransform.mapY(x, y)]
  const width = sideX === 0 ? extX : sideX < 0 ? extX - ownX : ownX
  const height = sideY === 0 ? extY : sideY < 0 ? extY - ownY : ownY
  const isCorner = sideX !== 0 && sideY !== 0
  const diagonal = extX * extX + extY * extY
  if (!isCorner || diagonal === 0 || !(keepsProportions || getLock(drawing, 'noChangeAspect'))) return { width, height }
  const factor = (width * extX + height * extY) / diagonal
  // The factor is limited here so that both sides stop at the same time.
  const least = Math.min(1, smallest / (Math.min(extX, extY) || Math.max(extX, extY)))
  const allowed = factor < 0 && canTurnOver ? Math.min(factor, -least) : Math.max(factor, least)
  return { width: allowed * extX, height: allowed * extY }
}

interface ResizePointer extends Point {
  readonly shift: boolean
}

/** Moves the handle of `leader` to a point on the page. The other drawings are resized by the same factors. */
export function resizeTo(tracks: readonly CResizeTrack[], leader: CResizeTrack, pointer: ResizePointer): void {
  leader.track(sizeAt(leader, pointer.x, pointer.y, pointer.shift))
  const { before, frame } = leader
  const signed = (length: number, isTurned: boolean): number => (isTurned ? -length : length)
  const kx = factorOf(signed(frame.extX, frame.flipH !== before.flipH), before.extX)
  const ky = factorOf(signed(frame.extY, frame.flipV !== before.flipV), before.extY)
  for (const track of tracks) {
    if (track === leader) continue
    const { extX, extY, rot } = track.before
    const [wide, high] = isNormalRotation(rot - before.rot) ? [kx, ky] : [ky, kx]
    track.track({ width: wide * extX, height: high * extY })
  }
}

/** Returns the resize factor of a side, or 1 for a side without length, so that the other drawings keep their size. */
const factorOf = (length: number, before: number): number => (before > 0 ? length / before : 1)

/**
 * Resizes drawings like `resizeTo`, but stops the drawing at the upper edge of the sheet, and at its left edge or, if
 * given, at `rightEdge`.
 */
export function resizeOnSheet(
  tracks: readonly CResizeTrack[],
  leader: CResizeTrack,
  pointer: ResizePointer,
  rightEdge?: number,
): void {
  const { drawing, handle, frame, transform } = leader
  const before = getCornerBounds(drawing)
  const leastX = rightEdge === undefined ? Math.min(0, before.left) : -Infinity
  const mostX = rightEdge === undefined ? Infinity : Math.max(rightEdge, before.right)
  const leastY = Math.min(0, before.top)
  const nearest = { x: Math.min(Math.max(pointer.x, leastX), mostX), y: Math.max(pointer.y, leastY) }
  resizeTo(tracks, leader, { ...pointer, ...nearest })
  // The drawing can still extend past the edges if it keeps its proportions or is rotated.
  const { left, top, right } = getCornerBounds({ transform, extX: frame.extX, extY: frame.extY })
  const cornerAt = (side: 1 | -1): Point => {
    const [sideX, sideY] = handleSides[handle]
    const [x, y] = [((1 + side * sideX) / 2) * frame.extX, ((1 + side * sideY) / 2) * frame.extY]
    return { x: transform.mapX(x, y), y: transform.mapY(x, y) }
  }
  const [fixed, dragged] = [cornerAt(-1), cornerAt(1)]
  const part = Math.min(
    partWithin(fixed.x, left, leastX),
    partWithin(-fixed.x, -right, -mostX),
    partWithin(fixed.y, top, leastY),
  )
  if (part === 1) return
  const [x, y] = [fixed.x + (dragged.x - fixed.x) * part, fixed.y + (dragged.y - fixed.y) * part]
  resizeTo(tracks, leader, { ...pointer, x, y })
}

/** Returns how much of the way between two positions lies before the limit, from 0 to 1. */
const partWithin = (from: number, to: number, least: number): number =>
  to < least && from > least ? (from - least) / (from - to) : 1
