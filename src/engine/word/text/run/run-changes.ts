/*
 * Connects a run's elements, formatting and review info with the history. Elements change through
 * `putIn` and `takeOut`, which also shift what the run stores as indexes into its elements:
 * cursor, selection, line ranges and the end of the changed part. Formatting and review info are
 * replaced as whole objects. In each case the run is notified through its `after` callback.
 */
import { coEditing } from '../../../common/base/co-editing/co-editing-manager'
import { RecordedList } from '../../../common/base/history/content-change'
import { ofClass } from '../../../common/base/history/zyl-dfh'
import { recordedValue } from '../../../common/base/records/recorded-fields'
import { nested } from '../../../common/base/records/records'
import { fieldChanges } from '../fields/field-changes'
import { CReviewInfo } from '../props/review-info'
import { CCollabMarks } from './collab-marks'
import { elementForm } from './element-registry'
import { recordedRunProps } from './recorded-run-props'
import { RunDFH } from './run-dfh'
import type { CRunElement } from './run-element'
import type { CTextRun } from './text-run'

const isRun = ofClass(RunDFH.Run)

/** Recorded list of a run's elements. Changing it adjusts the run's cursor, selection and lines. */
export const runElements = new RecordedList<CTextRun, CRunElement>({
  addType: RunDFH.AddItems,
  removeType: RunDFH.RemoveItems,
  isTarget: isRun,
  form: elementForm,
  items: run => run.elements,
  insert: putIn,
  remove: takeOut,
  after: run => run.onContentChanged(),
  codeOf: element => element.codePoint,
  // Marks are created only while changes are being loaded. At other times a run without marks
  // stays without them.
  colorMarks: run => (coEditing.isLoadingChanges() ? (run.collabMarks ??= new CCollabMarks()) : run.collabMarks),
})

function putIn(run: CTextRun, position: number, added: readonly CRunElement[]): void {
  const count = added.length
  // If the end of the run isn't laid out yet, text that is added there doesn't belong to the last line.
  const isLast = position >= run.elements.length && run.lineRanges.end >= position
  // `isLast` has to be determined before this call, because the call makes `elements` longer.
  run.putIn(position, added)

  // A cursor right at the insertion point ends up behind the new elements, but no further than
  // `lastPosition`.
  if (run.cursor >= position) run.cursor = Math.min(run.cursor + count, run.lastPosition)
  if (run.isSelected) {
    if (run.selectionStart >= position) run.selectionStart += count
    if (run.selectionEnd >= position) run.selectionEnd += count
  }
  run.lineRanges.itemsAdded(position, count, isLast)
  // A changed part that ends exactly at `position` isn't extended here. The new elements are
  // reported by `markChanged`.
  if (run.changedEnd > position) run.changedEnd += count
  run.markChanged(position, position + count)
}

function takeOut(run: CTextRun, position: number, count: number): void {
  // The run may end before `count` elements are reached, so everything below uses the number that
  // was really removed.
  const removed = run.takeOut(position, count)
  const end = position + removed
  // With 2 elements removed at position 1, 4 becomes 2, 2 becomes 1, and 0 stays.
  const move = (oldPosition: number): number =>
    oldPosition >= end ? oldPosition - removed : Math.min(oldPosition, position)
  run.cursor = move(run.cursor)
  run.selectionStart = move(run.selectionStart)
  run.selectionEnd = move(run.selectionEnd)
  run.lineRanges.itemsRemoved(position, removed)
  run.changedEnd = move(run.changedEnd)
  run.markChanged(position, position)
}

/** Recorded setters for a run's formatting. */
export const runFormatting = recordedRunProps<CTextRun>(RunDFH.Props, {
  isTarget: isRun,
  get: run => run.pr,
  put(run, props) {
    run.pr = props
  },
  after: run => run.onFormattingChanged(),
})

/** Recorded setter for whether the run was added or removed while changes were tracked, and by whom. */
export const runReviewInfo = recordedValue(RunDFH.ReviewType, nested(CReviewInfo), {
  isTarget: isRun,
  get: (run: CTextRun) => run.reviewInfo,
  put(run, info) {
    run.reviewInfo = info
    // A run that lies directly in the paragraph has it as parent. Any other parent could be a
    // field.
    const mayBeInField = run.paragraph?.mayHaveFields === true && run.parent !== run.paragraph
    if (run.holdsFields || mayBeInField) fieldChanges.count++
  },
  after: run => run.onFormattingChanged(),
})
