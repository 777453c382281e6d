import { emuPerMillimetre } from '../../base/constants/units'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import { frameOnPage, withMembers } from './grouping'

/** From a drawing to its copy, across and down, in mm. */
export const copyStep = 152_400 / emuPerMillimetre
/** Places and sizes that differ by less are the same, in mm. */
const tolerance = 0.1

export const isSamePlace = (one = 0, other = 0): boolean => Math.abs(one - other) < tolerance

/**
 * How far copies that have just been pasted go across and down, so that they cover neither what they were copied from nor the copies
 * before. `others` are all drawings that were there, from back to front. On sheets whose columns go to the left, copies do so too.
 */
export function getPasteOffset(
  others: readonly GraphicObjectBase[],
  pasted: readonly Pick<GraphicObjectBase, 'kind' | 'x' | 'y' | 'extX' | 'extY'>[],
  { isRightToLeft = false } = {},
): number {
  const last = pasted.at(-1)
  if (!last) return 0
  const { kind, x, y, extX, extY } = last
  let offset = 0
  for (const other of others.flatMap(withMembers)) {
    if (other.kind !== kind) continue
    const frame = other.group ? frameOnPage(other) : other
    const across = isRightToLeft ? -offset : offset
    const isThere = isSamePlace(frame.x, x + across) && isSamePlace(frame.y, y + offset)
    if (isThere && isSamePlace(frame.extX, extX) && isSamePlace(frame.extY, extY)) offset += copyStep
  }
  return offset
}
