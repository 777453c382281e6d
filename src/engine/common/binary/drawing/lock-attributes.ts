import { DrawingLock } from '../../base/constants/drawing-codes'
import { locksOfKind } from '../../drawing/objects/drawing-locks'
import type { DrawingKind } from '../../drawing/objects/graphic-object-base'

/** For each attribute the bit that says whether the drawing has such a lock; the bit above holds what it says. */
export function lockBits(kind: DrawingKind): readonly number[] {
  const known = bitsOfKinds.get(kind)
  if (known) return known
  const bits = locksOfKind(kind).map(name => DrawingLock[name])
  // The first lock of pictures has the number 1. Connectors are no text boxes, and have no text to lock.
  const numbered = kind === 'picture' || kind === 'embeddedObject' ? [0, ...bits] : bits
  const all = kind === 'connector' ? bits.slice(1, -1) : numbered
  bitsOfKinds.set(kind, all)
  return all
}

const bitsOfKinds = new Map<DrawingKind, readonly number[]>()
