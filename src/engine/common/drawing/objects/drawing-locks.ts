import { DrawingLock } from '../../base/constants/drawing-codes'
import { isExportingPicture } from '../../graphics/drawing-picture'
import type { Matrix2D } from '../../graphics/matrix-2d'
import type { RendererBase } from '../../graphics/renderer-base'
import { locks } from './drawing-props'
import type { DrawingKind, GraphicObjectBase } from './graphic-object-base'

type LockName = keyof typeof DrawingLock

const shapeLocks: readonly LockName[] = [
  'txBox',
  'noAdjustHandles',
  'noChangeArrowheads',
  'noChangeAspect',
  'noChangeShapeType',
  'noEditPoints',
  'noGrp',
  'noMove',
  'noResize',
  'noRot',
  'noSelect',
  'noTextEdit',
]
const pictureLocks: readonly LockName[] = [
  'noAdjustHandles',
  'noChangeArrowheads',
  'noChangeAspect',
  'noChangeShapeType',
  'noCrop',
  'noEditPoints',
  'noGrp',
  'noMove',
  'noResize',
  'noRot',
  'noSelect',
]
const groupLocks: readonly LockName[] = [
  'noChangeAspect',
  'noGrp',
  'noMove',
  'noResize',
  'noRot',
  'noSelect',
  'noUngrp',
]
const frameLocks: readonly LockName[] = ['noChangeAspect', 'noDrilldown', 'noGrp', 'noMove', 'noResize', 'noSelect']

/** Returns the names of the locks that a kind of drawing can have in files, in the order used there. */
export function locksOfKind(kind: DrawingKind): readonly LockName[] {
  if (kind === 'picture' || kind === 'embeddedObject') return pictureLocks
  if (kind === 'group') return groupLocks
  return kind === 'shape' || kind === 'connector' || kind === 'control' ? shapeLocks : frameLocks
}

/** Returns the value of a lock, or undefined if it isn't set. */
export function getLock(drawing: GraphicObjectBase, name: LockName): boolean | undefined {
  const word = locks.get(drawing) ?? 0
  const isSet = DrawingLock[name]
  return word & isSet ? (word & (isSet << 1)) !== 0 : undefined
}

export function setLock(drawing: GraphicObjectBase, name: LockName, value: boolean | undefined): void {
  const isSet = DrawingLock[name]
  const others = (locks.get(drawing) ?? 0) & ~(isSet | (isSet << 1))
  const word = value === undefined ? others : others | isSet | (value ? isSet << 1 : 0)
  locks.set(drawing, word === 0 ? undefined : word)
}

/** Whether the drawing may be rotated. Frames of tables, charts and slicers never can. */
export function canRotate(drawing: GraphicObjectBase): boolean {
  return locksOfKind(drawing.kind).includes('noRot') && getLock(drawing, 'noRot') !== true
}

/** Draws the frame which shows that a drawing is locked. Returns whether there was one to draw. */
export function drawLocks(drawing: GraphicObjectBase, renderer: RendererBase, transform: Readonly<Matrix2D>): boolean {
  const { parent, group } = drawing
  if (isExportingPicture() || group || parent?.drawingParentKind === 'notes') return false
  const mark = parent?.getShownLock ? parent.getShownLock(drawing) : drawing.lock
  if (mark === 'none') return false
  renderer.setTransformMatrix(transform)
  renderer.drawLockFrame(mark, 0, 0, drawing.extX, drawing.extY)
  return true
}
