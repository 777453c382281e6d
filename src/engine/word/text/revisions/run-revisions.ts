import { isCombiningMark } from '../../../common/libfont/unicode/general-category'
import { insertItems, partRun, removeItem } from '../containers/item-rows'
import { RunElementKind } from '../item-contract'
import { isPlaceHeld } from '../paragraph/content-correction'
import { elementBehind, type TextPlace } from '../cursor/text-walk'
import { c_oZylRevisionsMove, CReviewInfo, ReviewType } from '../props/review-info'
import { trackChanges } from '../props/track-changes-state'
import { runFormatting, runReviewInfo } from '../run/run-changes'
import { clearRun, removeItems } from '../run/run-content'
import { isTracked } from '../run/run-review'
import { splitRun } from '../run/run-split'
import type { CTextRun } from '../run/text-run'
import type { ReviewRequest } from './review-request'
import { c_oZylRevisionsChangeType } from './revision'

const { Common, Added, Removed } = ReviewType

/**
 * Marks the run as added, removed or unchanged, in the name of the current user. With `remembersAddition`, an added run
 * that is removed remembers its addition. The end mark of a text's last paragraph is never tracked.
 */
export function setReviewType(run: CTextRun, type: ReviewType, { remembersAddition = false } = {}): void {
  if (type !== Common && run.holdsEndMark() && !run.paragraph?.next) return
  if (type === run.reviewType) return
  if (type === Common) {
    runReviewInfo.set(run, undefined)
    return
  }
  const before = run.reviewInfo
  const info = new CReviewInfo({ Type: type }).stamp()
  if (before?.Type === Added && type === Removed && remembersAddition) {
    info.PrevType = Added
    info.PrevInfo = before
  }
  const { move } = trackChanges
  if (move) info.MoveType = move.isFrom ? c_oZylRevisionsMove.MoveFrom : c_oZylRevisionsMove.MoveTo
  runReviewInfo.set(run, info)
}

/** Splits the run so that the elements from `start` to `end` form a run of their own, and returns that run. */
export function isolate(run: CTextRun, start: number, end: number): CTextRun {
  const { parent } = run
  if (!parent) return run
  partRun({ run, position: end })
  if (start <= 0) return run
  const part = splitRun(run, start)
  insertItems(parent, parent.content.indexOf(run) + 1, [part])
  return part
}

/**
 * Removes elements, and returns the place after them. While changes are tracked, the elements stay and are marked as
 * removed, unless the current user has added them. Elements that are already marked don't change.
 */
export function removeText(run: CTextRun, position: number, count: number): TextPlace {
  const end = position + count
  const isOwnAddition = run.reviewType === Added && run.reviewInfo?.isCurrentUser() === true
  if (!isTracked(run.paragraph) || !run.parent || isOwnAddition) {
    removeItems(run, position, count)
    return { run, position }
  }
  if (run.reviewType === Removed || count <= 0) return { run, position: end }
  const part = isolate(run, position, end)
  setReviewType(part, Removed, { remembersAddition: true })
  return { run: part, position: part.elements.length }
}

/** A part of a run. */
export interface TextStretch extends TextPlace {
  readonly count: number
}

/**
 * Removes several parts of a text, or marks them as removed. Returns the place after them if the text there is marked
 * as removed, so that the cursor can skip it; otherwise undefined.
 */
export function removeStretches(stretches: readonly TextStretch[]): TextPlace | undefined {
  let behind: TextPlace | undefined
  const last = stretches.findLast(({ count }) => count > 0)
  // From last to first, so that removing one part doesn't move the others in its run.
  for (const { run, position, count } of stretches.toSorted((a, b) => b.position - a.position)) {
    const place = removeText(run, position, count)
    if (run === last?.run) behind ??= place
  }
  return behind?.run.reviewType === Removed ? behind : undefined
}

/**
 * Removes a character and the accents after it, even in the following runs. Returns the place after them. Other
 * elements, such as spaces, are not removed.
 */
export function deleteCharCluster(run: CTextRun, position: number): TextPlace {
  let place: TextPlace = { run, position }
  const isText = (kind: number | undefined): boolean => kind === RunElementKind.Text
  if (!run.paragraph || !isText(run.elements[position]?.kind)) return place
  for (;;) {
    place = removeText(place.run, place.position, 1)
    const next = elementBehind(place)
    if (!next || !isText(next.element.kind) || !isCombiningMark(next.element.codePoint ?? 0)) return place
    place = next
  }
}

export type Decision = 'accept' | 'reject'

/**
 * Accepts or rejects the tracked changes of the run, or of its selected part. Rejected additions and accepted removals
 * are taken out of the text. Other changed text becomes ordinary text, or an addition again if only its removal was
 * rejected.
 */
export function reviewRun(run: CTextRun, decision: Decision, request: ReviewRequest): void {
  const { kind, isWhole = false, revisions } = request
  if (run.isSelected && kind === c_oZylRevisionsChangeType.MoveMarkRemove) {
    revisions?.reviewMoveMarks(run)
    return
  }
  if ((run.reviewType === Common && !run.pr.PrChange) || (!isWhole && run.isSelectionEmpty())) return
  const part = isWhole ? run : isolate(run, ...run.getSelectedRange())
  if (kind === undefined || kind === c_oZylRevisionsChangeType.TextPr) reviewRunProps(part, decision)
  const info = part.reviewInfo
  if (!info || !isOfKind(info, kind)) return
  if ((info.Type === Removed) === (decision === 'accept')) dropRun(part)
  else runReviewInfo.set(part, decision === 'reject' && info.PrevType === Added ? earlierAddition(info) : undefined)
}

/** Accepts or rejects the tracked formatting change of a run: the formatting stays as it is, or becomes what it was. */
export function reviewRunProps(run: CTextRun, decision: Decision): void {
  const { PrChange: change } = run.pr
  if (!change) return
  if (decision === 'reject') runFormatting.set(run, change.before)
  runFormatting.fields.PrChange.set(run, undefined)
}

/**
 * Returns the review info of added text after the removal of that text has been rejected. The text is then an addition
 * again.
 */
function earlierAddition({ PrevInfo }: Readonly<CReviewInfo>): Readonly<CReviewInfo> {
  return PrevInfo ?? new CReviewInfo({ Type: Added })
}

/**
 * Whether the change matches the filter `kind`. `MoveMark` matches moved text at the place of the move that is being
 * reviewed.
 */
export function isOfKind({ Type, MoveType, UserId }: Readonly<CReviewInfo>, kind: ReviewRequest['kind']): boolean {
  const { TextAdd, TextRem, MoveMark } = c_oZylRevisionsChangeType
  if (kind === undefined || kind === (Type === Added ? TextAdd : TextRem)) return true
  const { move } = trackChanges
  const isMoved = MoveType !== undefined && MoveType !== c_oZylRevisionsMove.NoMove
  return kind === MoveMark && isMoved && move?.userId === UserId && move?.isFrom === (Type === Removed)
}

/** Removes the run from its text. An empty run is left if a stored position refers to it. */
function dropRun(run: CTextRun): void {
  const { parent } = run
  clearRun(run)
  runReviewInfo.set(run, undefined)
  if (parent && !isPlaceHeld(run)) removeItem(run)
}
