import { fullTurn, normalizeAngle } from '../../format/rotation'
import { setRotation } from '../../objects/drawing-size'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { rotationAngleAt } from '../../objects/shape/shape-hit-tests'
import { ensureOwnFrame } from '../commands/written-frame'
import { BoxTrack } from './box-track'

/** Rotates a drawing about its own centre. */
export class CRotateTrack extends BoxTrack {
  /** Rotates the preview by an angle in radians, clockwise, counted from the start of the drag. */
  track(angle: number): void {
    const { before, frame } = this
    frame.rot = angle === 0 ? before.rot : normalizeAngle(before.rot + angle)
    this.place()
  }

  override end(): void {
    const { drawing, frame, before } = this
    if (!this.isMoved || frame.rot === before.rot) return
    ensureOwnFrame(drawing)
    setRotation(drawing, frame.rot)
  }
}

const quarterTurn = fullTurn / 4
/** Largest distance from a right angle at which a rotation snaps to it, in radians. */
const snapsWithin = (3 * fullTurn) / 360
/** Step of the rotation while Shift is pressed, in radians. */
const step = (15 * fullTurn) / 360

/**
 * Returns the angle by which a drawing is rotated when its rotation handle is dragged from `pressedAt` to `angle`. Both
 * are angles returned by `rotationAngleAt`.
 */
function turnedBy(rotation: number, pressedAt: number, angle: number, isInSteps: boolean): number {
  if (angle === pressedAt) return 0
  const angleOfDrawing = rotation + angle - pressedAt
  const rightAngle = Math.round(angleOfDrawing / quarterTurn) * quarterTurn
  if (isInSteps) return Math.round(angleOfDrawing / step) * step - rotation
  return (Math.abs(angleOfDrawing - rightAngle) <= snapsWithin ? rightAngle : angleOfDrawing) - rotation
}

/** Rotates all tracks by the same angle, so that the rotation handle of `drawing` follows the pointer. */
export function rotateTo(
  tracks: readonly CRotateTrack[],
  drawing: GraphicObjectBase,
  pressedAt: number,
  pointer: { readonly x: number; readonly y: number; readonly shift: boolean },
): void {
  const angle = turnedBy(drawing.rot, pressedAt, rotationAngleAt(drawing, pointer.x, pointer.y), pointer.shift)
  for (const track of tracks) track.track(angle)
}
