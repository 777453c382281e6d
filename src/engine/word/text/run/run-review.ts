import { objectRegistry } from '../../../common/base/object-registry'
import type { FieldRecord } from '../../../common/base/records/records'
import type { CParagraph } from '../paragraph/paragraph'
import { CReviewInfo, ReviewType, type PropsChange } from '../props/review-info'
import { trackChanges } from '../props/track-changes-state'
import type { CTextRun } from './text-run'

/** Whether changes in the paragraph are tracked. Text of presentations, spreadsheets and charts is never tracked. */
export function isTracked(paragraph: CParagraph | undefined): boolean {
  return trackChanges.isOn && !objectRegistry.isLoading && paragraph?.isInDocument !== false
}

/** Whether the run is already marked as removed. Typing and deleting skip such text. */
export function isRemovedAlready({ reviewInfo, paragraph }: CTextRun): boolean {
  return reviewInfo?.Type === ReviewType.Removed && isTracked(paragraph)
}

/** Whether the text of an item is marked as removed, on its own or with its table row. */
export function isMarkedRemoved({ reviewInfo, paragraph }: Pick<CTextRun, 'reviewInfo' | 'paragraph'>): boolean {
  return reviewInfo?.Type === ReviewType.Removed || paragraph?.parent?.rowChange?.Type === ReviewType.Removed
}

/** Returns the review info for new text: it counts as added while changes are tracked. Undefined if they aren't. */
export function reviewInfoOfNewText(paragraph: CParagraph | undefined): Readonly<CReviewInfo> | undefined {
  if (!isTracked(paragraph)) return undefined
  return new CReviewInfo({ Type: ReviewType.Added }).stamp().share()
}

/** Returns a tracked change with the properties before it. The current user is its author. */
export function trackedPropsChange<Props extends FieldRecord>(before: Readonly<Props>): PropsChange<Props> {
  return { before, info: new CReviewInfo().stamp() }
}
