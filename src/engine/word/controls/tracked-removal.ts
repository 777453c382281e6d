import { dropFromContent } from '../text/containers/container-items'
import { runsOf } from '../text/paragraph/paragraph-content'
import { removeStretches } from '../text/revisions/run-revisions'
import { isTracked } from '../text/run/run-review'
import type { CInlineContentControl } from './inline-control'

/** Whether the content of a control has to stay, marked as removed, when something else replaces it. */
export function keepsRemovedContent(control: CInlineContentControl): boolean {
  return !control.isPlaceholder() && isTracked(control.paragraph)
}

/** Marks the content of a control as removed. What the current user has added since the last review is dropped. */
export function markContentRemoved(control: CInlineContentControl): void {
  removeStretches([...runsOf(control)].map(run => ({ run, position: 0, count: run.elements.length })))
  for (let index = control.content.length - 1; index >= 0; index--) {
    const item = control.content[index]!
    if (item.canHoldCursor() && item.isEmpty()) dropFromContent(control, index)
  }
}
