import { onResetEngine } from '../base/reset-engine'
import type { LockMarkKind } from './renderer-base'

/** Marks that the editor currently shows. */
interface DrawingMarks {
  /** Whether to show marks for parts that another user is editing, or that contain the user's own unsent changes. */
  isLockShown(kind: LockMarkKind): boolean
  /** Whether to show where drawings are anchored in the text. */
  areAnchorsShown(): boolean
}

const noMarks: DrawingMarks = { isLockShown: () => false, areAnchorsShown: () => false }

let marks: DrawingMarks

/** Sets which marks the editor shows. Without this call no marks are drawn. */
export function registerDrawingMarks(shown: DrawingMarks): void {
  marks = shown
}

registerDrawingMarks(noMarks)
onResetEngine(() => registerDrawingMarks(noMarks))

export const isLockShown = (kind: LockMarkKind) => kind !== 'none' && marks.isLockShown(kind)
export const areAnchorsShown = () => marks.areAnchorsShown()
