import { onResetEngine } from '../base/reset-engine'
import type { LockMarkKind } from './renderer-base'

/** Which marks the editor wants to be drawn. */
interface DrawingMarks {
  /** Who else works on a part of the document, and where the user's own changes are not sent yet. */
  isLockShown(kind: LockMarkKind): boolean
  /** The places where drawings are anchored in the text. */
  areAnchorsShown(): boolean
}

const noMarks: DrawingMarks = { isLockShown: () => false, areAnchorsShown: () => false }

let marks: DrawingMarks

/** An editor says here what it shows; without one there are no marks. */
export function registerDrawingMarks(shown: DrawingMarks): void {
  marks = shown
}

registerDrawingMarks(noMarks)
onResetEngine(() => registerDrawingMarks(noMarks))

export const isLockShown = (kind: LockMarkKind) => kind !== 'none' && marks.isLockShown(kind)
export const areAnchorsShown = () => marks.areAnchorsShown()
