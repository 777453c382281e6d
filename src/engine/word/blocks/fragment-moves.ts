/*
 * Tags a pasted fragment as the target of a tracked move. A start mark goes in front of the first
 * paragraph's content and an end mark to the end of the last paragraph, both with the name held in
 * the shared `trackChanges.move`. Clearing that shared value, as happens for a fragment that
 * doesn't qualify, makes later calls return early until a move is set again.
 */
import { insertItems } from '../text/containers/item-rows'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { CMoveMark, CRunMoveMark } from '../text/marks/move-mark'
import type { CParagraph } from '../text/paragraph/paragraph'
import { endRunOf } from '../text/paragraph/paragraph-content'
import { c_oZylRevisionsMove, CReviewInfo, ReviewType } from '../text/props/review-info'
import { trackChanges } from '../text/props/track-changes-state'
import { runReviewInfo } from '../text/run/run-changes'
import { addItem } from '../text/run/run-content'
import type { ContainerDocument } from './container-owner'
import type { CSelectedFragment } from './selected-fragment'

/**
 * Marks the fragment as the new place of text that is being moved while changes are tracked. If the fragment contains
 * more than paragraphs, the text no longer counts as moved, unless `isForced` is set.
 */
export function markAsMoveDestination(
  fragment: CSelectedFragment,
  { revisions }: Pick<ContainerDocument, 'revisions'>,
  { isForced = false } = {},
): void {
  const { move } = trackChanges
  const first = fragment.getParagraphs()[0]
  const lastPart = fragment.elements.at(-1)
  const last = fragment.getParagraphs().at(-1)
  if (!move || !first || !last || !lastPart) return
  const isOnlyText = !fragment.isNoMove && fragment.elements.every(({ element }) => isParagraph(element))
  if (!isOnlyText && !isForced) {
    trackChanges.move = undefined
    return
  }
  const { name } = move
  // Takes away an earlier destination of the same name first, so that the new marks don't come on
  // top of the old ones.
  if (isForced && revisions?.hasMove(name)) revisions.removeMoveDestination(name)
  insertItems(first, 0, [new CMoveMark({ isStart: true, isFrom: false, name })])
  const endMark = { isStart: false, isFrom: false, name }
  const endRun = endRunOf(last)
  // If the last paragraph lies inside a table or control, or its mark was selected, the end mark
  // goes into its end run, and the paragraph mark counts as moved too. Otherwise the end mark
  // stands before the end run.
  if (endRun && (lastPart.element !== last || lastPart.isSelectedWhole)) {
    addItem(endRun, endRun.lastPosition, new CRunMoveMark(endMark))
    markMoved(last)
  } else {
    insertItems(last, last.content.length - 1, [new CMoveMark(endMark)])
  }
  for (const paragraph of fragment.moveParagraphs) markMoved(paragraph)
}

function markMoved(paragraph: CParagraph): void {
  const run = endRunOf(paragraph)
  const info = new CReviewInfo({ Type: ReviewType.Added, MoveType: c_oZylRevisionsMove.MoveTo }).stamp()
  if (run) runReviewInfo.set(run, info)
}
