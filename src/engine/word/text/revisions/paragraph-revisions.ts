import { addToContent } from '../containers/container-items'
import { CInlineContainer } from '../containers/inline-container'
import { removeItem } from '../containers/item-rows'
import type { Direction, ParagraphItem, TrackedObject } from '../item-contract'
import { CMoveMark, CRunMoveMark } from '../marks/move-mark'
import { correctContent } from '../paragraph/content-correction'
import { isTextRun } from '../cursor/content-pos'
import { neighbourRun } from '../cursor/text-walk'
import type { CParagraph } from '../paragraph/paragraph'
import { paragraphFields, paragraphProps } from '../paragraph/paragraph-changes'
import { endRunOf, runsOf } from '../paragraph/paragraph-content'
import { markFormatting } from '../paragraph/paragraph-mark'
import { isEndMarkSelected, selectedItems } from '../cursor/paragraph-selection'
import { ReviewType } from '../props/review-info'
import { trackChanges } from '../props/track-changes-state'
import { removeItems } from '../run/run-content'
import type { ReviewRequest } from './review-request'
import { c_oZylRevisionsChangeType } from './revision'
import { isOfKind, reviewRun, reviewRunProps, type Decision } from './run-revisions'

const { MoveMark, MoveMarkRemove, TextPr } = c_oZylRevisionsChangeType

/**
 * Accepts the tracked changes in the selected part of a paragraph, or all of them with `isWhole`. The container handles
 * an added or removed paragraph mark.
 */
export function acceptRevisions(paragraph: CParagraph, request: ReviewRequest = {}): void {
  reviewParagraph(paragraph, 'accept', request)
}

/**
 * Rejects the tracked changes in the selected part of a paragraph, or all of them with `isWhole`. This restores the
 * text before them.
 */
export function rejectRevisions(paragraph: CParagraph, request: ReviewRequest = {}): void {
  reviewParagraph(paragraph, 'reject', request)
}

function reviewParagraph(paragraph: CParagraph, decision: Decision, request: ReviewRequest): void {
  const { content, selection } = paragraph
  const { kind, isWhole = false, revisions } = request
  if (!selection.isUsed && !isWhole) return
  const [first, last] = isWhole ? [0, content.length - 1] : selectedItems(paragraph)
  const endRun = endRunOf(paragraph)
  const reachesEnd = last === content.length - 1
  if (endRun?.pr.PrChange && reachesEnd && (kind === undefined || kind === TextPr)) {
    reviewRunProps(endRun, decision)
    // List numbers have the formatting of the paragraph mark.
    if (decision === 'reject') markFormatting.set(paragraph, endRun.pr)
  }
  if (endRun && (isWhole || isEndMarkSelected(paragraph))) {
    if (kind === MoveMarkRemove && decision === 'accept') reviewRun(endRun, decision, request)
    if (kind === MoveMark && trackChanges.move) revisions?.reviewMoveMarks(endRun)
  }
  if (endRun && endsMoves(request)) {
    for (const element of endRun.elements.filter(candidate => candidate instanceof CRunMoveMark)) {
      removeItems(endRun, endRun.elements.indexOf(element), 1)
    }
  }
  reviewItems(content.slice(first, reachesEnd ? last : last + 1), decision, request)
  if (kind !== MoveMarkRemove || decision === 'reject') correctContent(paragraph)
}

/** Reviews the items from last to first, so that removing one doesn't move the others. */
function reviewItems(items: readonly ParagraphItem[], decision: Decision, request: ReviewRequest): void {
  // Determined first, because the loop can remove the neighbouring text that this depends on.
  const passing = items.filter(item => item instanceof CInlineContainer && isChangedWithOthers(item))
  for (const item of items.toReversed()) {
    if (isTextRun(item)) reviewRun(item, decision, request)
    else if (item.tracked && reviewObject(item.tracked, decision, request)) removeItem(item)
    else if (item instanceof CInlineContainer) reviewContainer(item, passing.includes(item), decision, request)
    else if (item instanceof CMoveMark) reviewMoveMark(item, request)
  }
}

/**
 * Accepts or rejects an object as a whole. Returns whether it has to be removed; if not, its content is reviewed too.
 */
function reviewObject(tracked: TrackedObject, decision: Decision, { kind, isWhole = false }: ReviewRequest): boolean {
  const { info } = tracked
  if (!info || (!isWhole && !tracked.isSelected) || !isOfKind(info, kind)) return false
  if ((info.Type === ReviewType.Removed) === (decision === 'accept')) return true
  tracked.setInfo(decision === 'reject' ? info.PrevInfo : undefined)
  return false
}

/** Whether the request covers all changes, so that no marks of moves are left. */
function endsMoves({ kind, isWhole }: ReviewRequest): boolean {
  return kind === undefined && isWhole === true
}

function reviewMoveMark(mark: CMoveMark, request: ReviewRequest): void {
  const { kind, revisions } = request
  if (endsMoves(request)) removeItem(mark)
  const { move } = trackChanges
  if (!move || kind !== MoveMark) return
  if (mark.name !== move.name) revisions?.reportMoveMark(mark.name)
  else if (mark.isFrom === move.isFrom) removeItem(mark)
}

/** Whether the content was added or removed in one step with neighbouring text or with the paragraph. */
function isChangedWithOthers(container: CInlineContainer): boolean {
  // An equation object needs all of its arguments.
  if (container.itemKind === 'mathSlot') return false
  const [first] = runsOf(container)
  const info = first?.reviewInfo
  if (!info) return false
  const isSame = (direction: Direction): boolean => {
    let run = neighbourRun(container, direction)
    while (run?.isEmpty()) run = neighbourRun(run, direction)
    const other = run?.reviewInfo
    return other !== undefined && other.DateTime === info.DateTime && other.UserId === info.UserId
  }
  return isSame(-1) || isSame(1) || container.paragraph?.reviewInfo?.isEqual(info) === true
}

function reviewContainer(
  container: CInlineContainer,
  isPassing: boolean,
  decision: Decision,
  request: ReviewRequest,
): void {
  const { selection, content } = container
  if (!selection.isUsed && !request.isWhole) return
  const [first, last] = request.isWhole ? [0, content.length - 1] : selectedItems(container)
  const wasEmpty = container.isEmpty()
  const hadChanges = [...runsOf(container)].some(({ reviewInfo }) => reviewInfo)
  reviewItems(content.slice(first, last + 1), decision, request)
  if (content.length === 0) {
    container.removeSelection()
    addToContent(container, 0, [container.createRun()])
  }
  if (wasEmpty || !container.isEmpty()) {
    if (hadChanges) container.onReviewed()
    return
  }
  // An emptied equation is removed even if it holds the cursor. An emptied content control shows its placeholder again,
  // unless it was added or removed together with the text around it.
  const { hasOwnText = false }: ParagraphItem = container
  if (hasOwnText || isPassing) removeItem(container)
  else {
    container.fillWithPlaceholder()
    container.onReviewed()
  }
}

/** Accepts the tracked formatting change of the paragraph, which keeps its formatting. */
export function acceptParagraphProps(paragraph: CParagraph): void {
  paragraphFields.PrChange.set(paragraph, undefined)
}

/** Rejects the tracked formatting change of the paragraph, which restores its earlier formatting. */
export function rejectParagraphProps(paragraph: CParagraph): void {
  const { PrChange: change } = paragraph.pr
  if (change) paragraphProps.set(paragraph, change.before)
}
