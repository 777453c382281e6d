import type { CBlockContainer } from '../blocks/block-container'
import { correctEnd, removeElements } from '../blocks/container-content'
import { selectedRange } from '../blocks/container-selection'
import { elementControls } from '../blocks/element-controls'
import { joinWithNext } from '../blocks/frame-groups'
import { type BlockElement, BlockElementType } from '../text/block-element'
import type { ParagraphItem } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { withoutEmptiedComments } from '../text/marks/comment-range'
import { correctContent } from '../text/paragraph/content-correction'
import type { CParagraph } from '../text/paragraph/paragraph'
import { endRunOf, isItemParent } from '../text/paragraph/paragraph-content'
import { isTextRun } from '../text/cursor/content-pos'
import { isEndMarkSelected } from '../text/cursor/paragraph-selection'
import { c_oZylRevisionsMove, CReviewInfo, ReviewType } from '../text/props/review-info'
import { trackChanges } from '../text/props/track-changes-state'
import { acceptParagraphProps, rejectParagraphProps } from '../text/revisions/paragraph-revisions'
import type { ReviewRequest } from '../text/revisions/review-request'
import { c_oZylRevisionsChangeType, type Revision } from '../text/revisions/revision'
import { runReviewInfo } from '../text/run/run-changes'
import { revisionListener } from './revision-list'

const { TextAdd, TextRem, ParaAdd, ParaRem, ParaPr, RowsAdd, RowsRem, MoveMark } = c_oZylRevisionsChangeType
/** Kinds of changes whose review can remove paragraphs and tables. */
const ofElements: ReadonlySet<number> = new Set([ParaAdd, ParaRem, RowsAdd, RowsRem, MoveMark])

const { Added, Removed } = ReviewType

type Decision = 'accept' | 'reject'

/** Accepts the selected tracked changes, or all of them with `isWhole`. */
export function acceptRevisions(container: CBlockContainer, request: ReviewRequest = {}): void {
  reviewContent(container, 'accept', request)
}

/** Rejects the selected tracked changes, or all of them with `isWhole`, which restores the text from before. */
export function rejectRevisions(container: CBlockContainer, request: ReviewRequest = {}): void {
  reviewContent(container, 'reject', request)
}

function reviewContent(container: CBlockContainer, decision: Decision, request: ReviewRequest): void {
  const { content, selection } = container
  if (!request.isWhole && !selection.isUsed) return
  const [first, last] = request.isWhole ? [0, content.length - 1] : selectedRange(container)
  const paragraphs = content.slice(first, last + 1).filter(isParagraph)
  withoutEmptiedComments(paragraphs, () => reviewElements(container, [first, last], decision, request))
}

function reviewElements(
  container: CBlockContainer,
  [first, last]: readonly [first: number, last: number],
  decision: Decision,
  request: ReviewRequest,
): void {
  const { content } = container
  const { kind, isWhole = false } = request
  const lastElement = content[last]
  const includesLastMark = isWhole || !isParagraph(lastElement) || isEndMarkSelected(lastElement)
  const elements = content.slice(first, last + 1)
  if (kind === undefined || kind === ParaPr) {
    for (const element of elements) {
      if (!isParagraph(element) || !element.pr.PrChange || !(isWhole || element.isSelectedAll())) continue
      if (decision === 'accept') acceptParagraphProps(element)
      else rejectParagraphProps(element)
    }
  }
  for (const element of elements) {
    if (decision === 'accept') element.acceptRevisions(request)
    else element.rejectRevisions(request)
  }
  if (kind !== undefined && !ofElements.has(kind)) return
  // The loop runs backwards, because removing or joining elements then doesn't move the remaining ones.
  for (let index = includesLastMark ? last : last - 1; index >= first; index--) {
    const element = content[index]
    if (isParagraph(element)) index = reviewMarks(container, [first, index], decision, kind)
    else if (element && isLeftEmpty(element)) removeElements(container, index, 1, { corrects: false })
  }
  // A content control without text stays empty, so that it is removed, too.
  if (content.length > 0 || container.owner?.containerKind !== 'control') correctEnd(container)
}

/** Whether the element is a table without rows or a control without text. */
function isLeftEmpty(element: CBlockContainer['content'][number]): boolean {
  const inner = element.getContainers()
  if (isTable(element)) return inner.length === 0
  return inner.every(({ content }) => content.length === 0)
}

/**
 * Reviews the mark of the last paragraph, and those directly before it if all of them are removed. Returns the index of
 * the first one. Such paragraphs are joined from the first on, so that their text is moved only once.
 */
function reviewMarks(
  container: CBlockContainer,
  [first, last]: readonly [first: number, last: number],
  decision: Decision,
  kind: ReviewRequest['kind'],
): number {
  const { content } = container
  const isJoined = (index: number): boolean => {
    const element = content[index]
    return isParagraph(element) && isParagraph(element.next) && losesMark(element, decision, kind)
  }
  let start = last
  if (isJoined(last)) while (start > first && isJoined(start - 1)) start--
  // After each step, the first paragraph ends with the mark of the next one.
  for (let index = start; index <= last; index++) {
    const paragraph = content[start]
    if (isParagraph(paragraph)) reviewMark(container, paragraph, decision, kind)
  }
  return start
}

/** Whether the review removes the paragraph mark, unless other changes have to be reviewed first. */
function losesMark(paragraph: CParagraph, decision: Decision, kind: ReviewRequest['kind']): boolean {
  const info = endRunOf(paragraph)?.reviewInfo
  return info !== undefined && isMarkOfKind(info, kind) && (info.Type === Added) === (decision === 'reject')
}

function reviewMark(
  container: CBlockContainer,
  paragraph: CParagraph,
  decision: Decision,
  kind: ReviewRequest['kind'],
): void {
  const run = endRunOf(paragraph)
  const info = run?.reviewInfo
  if (!run || !info || !isMarkOfKind(info, kind)) return
  const isAdded = info.Type === Added
  const goes = losesMark(paragraph, decision, kind)
  if (goes && isHeldUp(paragraph, kind)) return
  // If a mark was added and then removed, rejecting the removal makes it an addition again.
  const isAddedAgain = decision === 'reject' && !isAdded && kind !== MoveMark && info.PrevType === Added
  const earlier = isAddedAgain ? (info.PrevInfo ?? new CReviewInfo({ Type: Added })) : undefined
  runReviewInfo.set(run, earlier)
  if (goes) removeOrMergeParagraph(container, paragraph.index, decision)
}

/**
 * Whether other changes have to be reviewed before a paragraph mark can be removed. If no paragraph follows, the mark
 * can only be removed when no text is left before it. The last one can't be removed as long as it is needed below a
 * table. Without this wait, the result would depend on the order of the reviews.
 */
function isHeldUp(paragraph: CParagraph, kind: ReviewRequest['kind']): boolean {
  const { previous, next } = paragraph
  if (isParagraph(next) || (next && paragraph.isEmpty())) return false
  let isUndecided = false
  const listen = (matches: (revision: Revision) => boolean) =>
    revisionListener(revision => void (isUndecided ||= matches(revision)))
  paragraph.collectRevisions(listen(revision => revision.kind === TextAdd || revision.kind === TextRem))
  // If everything is being reviewed, the element above comes next anyway.
  const beside = next ?? (kind === undefined || isParagraph(previous) ? undefined : previous)
  const isOfRows = (revision: Revision): boolean => revision.kind === RowsAdd || revision.kind === RowsRem
  beside?.collectRevisions(listen(revision => !isTable(beside) || (revision.element === beside && isOfRows(revision))))
  return isUndecided
}

const isTable = (element: BlockElement | undefined): boolean => element?.elementType === BlockElementType.Table

function isMarkOfKind({ Type, MoveType }: Readonly<CReviewInfo>, kind: ReviewRequest['kind']): boolean {
  if (Type === ReviewType.Common || Type === undefined) return false
  const isAdded = Type === Added
  if (kind === undefined || kind === (isAdded ? ParaAdd : ParaRem)) return true
  const { move } = trackChanges
  const isMoved = MoveType === (isAdded ? c_oZylRevisionsMove.MoveTo : c_oZylRevisionsMove.MoveFrom)
  return kind === MoveMark && isMoved && move !== undefined && move.isFrom === !isAdded
}

/**
 * Removes a paragraph whose mark was removed, by joining it with the next one. If no paragraph follows directly, it is
 * only removed if it is empty.
 */
function removeOrMergeParagraph(container: CBlockContainer, index: number, decision: Decision): void {
  const { content } = container
  const [paragraph, next] = [content[index], content[index + 1]]
  if (!isParagraph(paragraph)) return
  if (!next) {
    // After this, the table above can be removed as well.
    if (paragraph.isEmpty()) removeElements(container, index, 1, { corrects: false })
  } else if (isParagraph(next)) {
    // If nothing of the first paragraph stays, the text of the next one keeps its formatting and its controls.
    const isEmptied = paragraph.content.every(item => isLeaving(item, decision))
    joinWithNext(paragraph, next, { takesProps: isEmptied })
    if (isEmptied && paragraph.controls !== next.controls) elementControls.set(paragraph, next.controls)
    removeElements(container, index + 1)
    correctContent(paragraph)
  } else if (paragraph.isEmpty()) {
    removeElements(container, index)
  }
}

/** Whether nothing of the item is left once all changes are reviewed with this decision. */
function isLeaving(item: ParagraphItem, decision: Decision): boolean {
  if (item.isEmpty({ endMark: true })) return true
  const info = isTextRun(item) ? item.reviewInfo : item.tracked?.info
  if (info) return decision === 'accept' ? info.Type === Removed : info.Type === Added || info.PrevType === Added
  return !isTextRun(item) && isItemParent(item) && item.content.every(child => isLeaving(child, decision))
}
