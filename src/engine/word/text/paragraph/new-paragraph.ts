import { isTextRun } from '../cursor/content-pos'
import { isParagraph } from '../layout/paragraph-spacing'
import { ReviewType } from '../props/review-info'
import type { CTextRun } from '../run/text-run'
import type { CParagraph } from './paragraph'
import { endRunOf } from './paragraph-content'

/**
 * Largest number of paragraphs that are searched for existing text. Without a limit, formatting thousands of new
 * paragraphs at once would take many seconds.
 */
const mostSearched = 500

/**
 * Whether the current user added the paragraph after existing text while changes were tracked. Rejecting that drops the
 * formatting of the paragraph together with it, so the formatting is no change of its own. False if more than
 * `mostSearched` new paragraphs are between the two.
 */
export function isNewParagraph({ previous, content }: CParagraph): boolean {
  const isNewItem = (item: (typeof content)[number]): boolean =>
    isTextRun(item) && (item.elements.length === 0 || item.holdsEndMark() || isOwnAddition(item))
  if (!isParagraph(previous) || !isOwnAddition(endRunOf(previous)) || !content.every(isNewItem)) return false
  let before = previous
  for (let searched = 0; searched < mostSearched && isAdded(endRunOf(before)); searched++) {
    if (before.content.some(item => isTextRun(item) && isExistingText(item))) return true
    if (!isParagraph(before.previous)) return false
    before = before.previous
  }
  return false
}

const isAdded = (run: CTextRun | undefined): boolean => run?.reviewInfo?.Type === ReviewType.Added

const isOwnAddition = (run: CTextRun | undefined): boolean => isAdded(run) && run?.reviewInfo?.isCurrentUser() === true

/** Whether the run has text that stays when all changes are rejected. */
const isExistingText = (run: CTextRun): boolean =>
  run.elements.length > 0 && !run.holdsEndMark() && !isAdded(run) && run.reviewInfo?.PrevType !== ReviewType.Added
