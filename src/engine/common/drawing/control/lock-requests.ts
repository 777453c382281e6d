import { coEditing } from '../../base/co-editing/co-editing-manager'
import type { GraphicObjectBase } from '../objects/graphic-object-base'
import type { LockAnswer } from './owner'

/** Requests locks for drawings, and calls `then` with the answer. Returns whether they were granted immediately. */
export function requestDrawingLocks(drawings: readonly GraphicObjectBase[], then: LockAnswer): boolean {
  let isImmediate = true
  let isGranted = false
  coEditing.requestLocks(new Set(drawings.map(({ id }) => id)), granted => {
    isGranted = granted
    then(granted, isImmediate)
  })
  isImmediate = false
  return isGranted
}
