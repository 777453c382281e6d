import { emuPerMillimetre } from '../../../base/constants/units'
import type { Point } from '../../../graphics/matrix-2d'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { copyFrame } from '../tracks/box-track'
import { frameOnPage, withMembers } from './grouping'
import { writeFrame } from './written-frame'

/** Distance between a drawing and its copy on each axis, in mm. */
export const copyStep = 152_400 / emuPerMillimetre
/**
 * Distance on each axis, in mm, between new drawings that would otherwise be at the same place. Text boxes with one line
 * don't cover each other's text.
 */
export const newDrawingStep = 8
/** Positions and sizes that differ by less than this, in mm, count as equal. */
const tolerance = 0.1

export const isSamePlace = (one = 0, other = 0): boolean => Math.abs(one - other) < tolerance

interface PasteOptions {
  /** Whether the copies are moved to the left. */
  readonly isRightToLeft?: boolean
  /** Whether the drawings must not hide smaller ones behind their middle either. Copies with their own place may do so. */
  readonly sparesSmaller?: boolean
}

/**
 * Returns the distance on both axes, in mm, by which pasted copies must be moved so that they don't cover their originals
 * or earlier copies. `others` are all existing drawings.
 */
export function getPasteOffset(
  others: readonly GraphicObjectBase[],
  pasted: readonly Pick<GraphicObjectBase, 'kind' | 'x' | 'y' | 'extX' | 'extY'>[],
  { isRightToLeft = false, sparesSmaller = false }: PasteOptions = {},
): number {
  const last = pasted.at(-1)
  if (!last) return 0
  const { kind, x, y, extX, extY } = last
  const frames = others
    .flatMap(withMembers)
    .filter(other => other.kind === kind)
    .map(other => (other.group ? frameOnPage(other) : other))
  const isHidden = (start: number, length: number, otherStart: number, otherLength: number): boolean => {
    // Some cells of a table are pasted as a smaller one, which would look like a part of it.
    if (kind === 'tableFrame') return isSamePlace(start, otherStart)
    const isInMiddle = isSamePlace(start + length / 2, otherStart + otherLength / 2)
    return isInMiddle && (isSamePlace(length, otherLength) || (sparesSmaller && otherLength < length))
  }
  let offset = 0
  const isCovering = (frame: (typeof frames)[number]): boolean =>
    isHidden(x + (isRightToLeft ? -offset : offset), extX, frame.x, frame.extX) &&
    isHidden(y + offset, extY, frame.y, frame.extY)
  while (frames.some(isCovering)) offset += copyStep
  return offset
}

/** Moves a drawing to the right and down, by distances in mm. */
export function moveBy(drawing: GraphicObjectBase, across: number, down: number): void {
  writeFrame(drawing, { ...copyFrame(drawing), x: drawing.x + across, y: drawing.y + down })
  drawing.recalculate()
}

/**
 * Moves the frame of a new shape so that it begins where no other drawing does, because it would hide that one. Beyond an
 * edge of the page, it begins at the opposite one. `others` are the upper left corners of the other drawings.
 */
export function moveAside(
  box: { x: number; y: number; readonly width: number; readonly height: number },
  others: readonly Point[],
  { width, height }: { readonly width: number; readonly height: number },
): void {
  const isTaken = (): boolean => others.some(({ x, y }) => isSamePlace(x, box.x) && isSamePlace(y, box.y))
  for (let left = others.length; left > 0 && isTaken(); left--) {
    const [x, y] = [box.x + newDrawingStep, box.y + newDrawingStep]
    Object.assign(box, { x: x + box.width > width ? 0 : x, y: y + box.height > height ? 0 : y })
  }
}
