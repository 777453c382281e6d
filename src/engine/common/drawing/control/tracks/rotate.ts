import { fullTurn, normalizeAngle } from '../../format/rotation'
import { setRotation } from '../../objects/drawing-size'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { rotationAngleAt } from '../../objects/shape-hit-tests'
import { ensureOwnFrame } from '../written-frame'
import { BoxTrack } from './box-track'

/** Turns a drawing about its own centre. */
export class CRotateTrack extends BoxTrack {
  /** By an angle since the press, in radians, clockwise. */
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
/** That near to a right angle the drawing keeps to it. */
const snapsWithin = (3 * fullTurn) / 360
/** With Shift. */
const step = (15 * fullTurn) / 360

/** The angle by which a drawing is turned when its rotation handle is dragged from one angle of `rotationAngleAt` to another. */
function turnedBy(rotation: number, pressedAt: number, angle: number, isInSteps: boolean): number {
  if (angle === pressedAt) return 0
  const wanted = rotation + angle - pressedAt
  const rightAngle = Math.round(wanted / quarterTurn) * quarterTurn
  if (isInSteps) return Math.round(wanted / step) * step - rotation
  return (Math.abs(wanted - rightAngle) <= snapsWithin ? rightAngle : wanted) - rotation
}

/** Turns all in the same way on the page, as the one turns whose handle is dragged there. */
export function rotateTo(
  tracks: readonly CRotateTrack[],
  drawing: GraphicObjectBase,
  pressedAt: number,
  pointer: { readonly x: number; readonly y: number; readonly shift: boolean },
): void {
  const angle = turnedBy(drawing.rot, pressedAt, rotationAngleAt(drawing, pointer.x, pointer.y), pointer.shift)
  for (const track of tracks) track.track(angle)
}
