import { DrawingLock } from '../base/constants/drawing-codes'
import type { PlainObject } from '../base/records/records'
import { getLock, locksOfKind } from '../drawing/objects/drawing-locks'
import type { DrawingKind, GraphicObjectBase } from '../drawing/objects/graphic-object-base'
import { isObject } from './json-forms'

/** Returns the names of the element and of the inner object that contain the locks of a drawing. */
export function lockPlace(kind: DrawingKind): readonly [element: string, object: string] {
  switch (kind) {
    case 'shape':
    case 'control':
      return ['cNvSpPr', 'spLocks']
    case 'picture':
    case 'embeddedObject':
      return ['cNvPicPr', 'picLocks']
    case 'group':
      return ['cNvGrpSpPr', 'grpSpLocks']
    case 'connector':
      return ['cNvCxnSpPr', 'locks']
    default:
      return ['cNvGraphicFramePr', 'graphicFrameLocks']
  }
}

/** Lock that is written next to the object with the other locks of a shape. */
const textBox = 'txBox'

/**
 * Returns the locks that are set, with false for those that are explicitly off. The object is also written if it is
 * empty.
 */
export function writeLocks(drawing: GraphicObjectBase, kind = drawing.kind): PlainObject {
  const said = locksOfKind(kind).map(name => [name, getLock(drawing, name)] as const)
  const locks = Object.fromEntries(said.filter(([name, value]) => name !== textBox && value !== undefined))
  const [, object] = lockPlace(kind)
  const isTextBox = kind === 'shape' || kind === 'control' ? getLock(drawing, textBox) : undefined
  return { ...(isTextBox !== undefined && { txBox: isTextBox }), [object]: locks }
}

/** Returns the locks of the frame that contains a drawing in a text. */
export function writeFrameLocks(drawing: GraphicObjectBase): PlainObject {
  return writeLocks(drawing, 'tableFrame')
}

/** Returns the locks as bits, or 0 if none are set. */
export function readLocks(plain: unknown, kind: DrawingKind): number {
  if (!isObject(plain)) return 0
  const plainLocks = plain[lockPlace(kind)[1]]
  let word = 0
  for (const name of locksOfKind(kind)) {
    const value = name === textBox ? plain.txBox : isObject(plainLocks) ? plainLocks[name] : undefined
    if (typeof value === 'boolean') word |= DrawingLock[name] | (value ? DrawingLock[name] << 1 : 0)
  }
  return word
}
