import { insertItems, partRun } from '../containers/item-rows'
import { ReviewType } from '../props/review-info'
import { runReviewInfo } from '../run/run-changes'
import { isTracked, reviewInfoOfNewText } from '../run/run-review'
import type { CTextRun } from '../run/text-run'
import { isTextRun } from '../cursor/content-pos'

/**
 * Returns the run for typed text, with its cursor at the place of the text. A run is always added, removed or unchanged
 * as a whole. Text that is typed while changes are tracked is therefore placed in a run beside the one with the cursor,
 * or between its two parts. The same holds for ordinary text inside an addition. `typedRun` is a run that only contains
 * this text, so it is just marked. Returns undefined if `run` itself can be used.
 */
export function prepareRunForInput(run: CTextRun, typedRun?: CTextRun): CTextRun | undefined {
  const { parent } = run
  if (takesInput(run)) return typedRun
  if (typedRun) {
    runReviewInfo.set(typedRun, reviewInfoOfNewText(run.paragraph))
    return typedRun
  }
  if (!parent) return undefined
  if (run.isEmpty()) return prepareRunForInput(run, run)
  const index = parent.content.indexOf(run)
  const isFitting = (sibling: object | undefined): sibling is CTextRun =>
    sibling !== undefined &&
    isTextRun(sibling) &&
    !sibling.holdsEndMark() &&
    !sibling.math &&
    takesInput(sibling) &&
    sibling.pr.isEqual(run.pr, true)

  const before = parent.content[index - 1]
  if (run.cursor === 0 && isFitting(before)) {
    before.moveCursorToEnd()
    return before
  }
  const behind = parent.content[index + 1]
  if (run.isCursorAtEnd() && isFitting(behind)) {
    behind.moveCursorToStart()
    return behind
  }
  const added = run.createAlike()
  added.reviewInfo = reviewInfoOfNewText(run.paragraph)
  insertItems(parent, partRun({ run, position: run.cursor }), [added])
  return added
}

/** Whether the run has the same review state as typed text. */
function takesInput(run: CTextRun): boolean {
  if (!isTracked(run.paragraph)) return run.reviewType === ReviewType.Common
  return run.reviewType === ReviewType.Added && run.reviewInfo?.isCurrentUser() === true
}
