import { objectRegistry } from '../../../common/base/object-registry'
import type { FieldRecord } from '../../../common/base/records/records'
import type { CParagraph } from '../paragraph/paragraph'
import { CReviewInfo, ReviewType, type PropsChange } from '../props/review-info'
import { trackChanges } from '../props/track-changes-state'
import type { CTextRun } from './text-run'

/** What changes in the paragraph is marked; not in shapes, slides and cells. */
export function isTracked(paragraph: CParagraph | undefined): boolean {
  return trackChanges.isOn && !objectRegistry.isLoading && paragraph?.isInDocument !== false
}

/** It only waits for somebody to accept that: whoever goes on typing passes over it. */
export function isRemovedAlready({ reviewInfo, paragraph }: CTextRun): boolean {
  return reviewInfo?.Type === ReviewType.Removed && isTracked(paragraph)
}

/** While changes are tracked, new text counts as added. */
export function reviewInfoOfNewText(paragraph: CParagraph | undefined): Readonly<CReviewInfo> | undefined {
  if (!isTracked(paragraph)) return undefined
  return new CReviewInfo({ Type: ReviewType.Added }).stamp().share()
}

/** What tracked formatting keeps: the properties before the first change, and whose change it was. */
export function trackedPropsChange<Props extends FieldRecord>(before: Readonly<Props>): PropsChange<Props> {
  return { before, info: new CReviewInfo().stamp() }
}
