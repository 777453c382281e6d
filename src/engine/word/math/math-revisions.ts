import { removeItem } from '../text/containers/item-rows'
import { runsOf } from '../text/paragraph/paragraph-content'
import { CReviewInfo, ReviewType } from '../text/props/review-info'
import { setReviewType } from '../text/revisions/run-revisions'
import { isTracked } from '../text/run/run-review'
import { objectReviewInfo, type CMathObject } from './objects/math-object'

/**
 * Removes an object. While changes are tracked, it stays and is marked as removed with all of its content, unless the
 * same user has added it.
 */
export function removeObject(object: CMathObject): void {
  const { reviewInfo, paragraph } = object
  const isOwnAddition = reviewInfo?.Type === ReviewType.Added && reviewInfo.isCurrentUser()
  if (isTracked(paragraph) && !isOwnAddition) {
    if (reviewInfo?.Type !== ReviewType.Removed) {
      const info = new CReviewInfo({ Type: ReviewType.Removed }).stamp()
      if (reviewInfo) Object.assign(info, { PrevType: ReviewType.Added, PrevInfo: reviewInfo })
      objectReviewInfo.set(object, info)
    }
    for (const run of runsOf(object)) setReviewType(run, ReviewType.Removed, { remembersAddition: true })
  } else removeItem(object)
}
