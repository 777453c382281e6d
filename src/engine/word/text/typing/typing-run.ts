import { insertItems, partRun } from '../containers/item-rows'
import { ReviewType } from '../props/review-info'
import { runReviewInfo } from '../run/run-changes'
import { isTracked, reviewInfoOfNewText } from '../run/run-review'
import type { CTextRun } from '../run/text-run'
import { isTextRun } from '../cursor/content-pos'

/**
 * The run that typed text goes into, with its cursor where the text goes: every run is added, removed or neither as a whole.
 * Text that is typed while changes are tracked so stands beside the run with the cursor, or parts it; the same holds for
 * ordinary text in what has been added. `given` is a run for this text alone, and only marked. Undefined when the run itself
 * will do.
 */
export function prepareRunForInput(run: CTextRun, given?: CTextRun): CTextRun | undefined {
  const { parent } = run
  if (takesInput(run)) return given
  if (given) {
    runReviewInfo.set(given, reviewInfoOfNewText(run.paragraph))
    return given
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

/** Text in the run is what typed text would be. */
function takesInput(run: CTextRun): boolean {
  if (!isTracked(run.paragraph)) return run.reviewType === ReviewType.Common
  return run.reviewType === ReviewType.Added && run.reviewInfo?.isCurrentUser() === true
}
