import { removeItem } from '../text/containers/item-rows'
import { isTextRun } from '../text/cursor/content-pos'
import type { ItemParent } from '../text/item-contract'
import { isItemParent, runsOf } from '../text/paragraph/paragraph-content'
import { CReviewInfo, ReviewType } from '../text/props/review-info'
import { setReviewType } from '../text/revisions/run-revisions'
import { isTracked } from '../text/run/run-review'
import { objectReviewInfo, type CMathObject } from './objects/math-object'
import { isObject } from './slot/slot-layout'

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

/** Whether two texts or objects have the same tracked change by the same user, or none. */
export function isSameChange(
  one: Readonly<CReviewInfo> | undefined,
  other: Readonly<CReviewInfo> | undefined,
): boolean {
  return one?.Type === other?.Type && one?.UserId === other?.UserId && one?.PrevType === other?.PrevType
}

/**
 * Returns the tracked change of a new object around existing content: `change` if the same user made the same change to
 * all of that content. Otherwise the object isn't tracked, because a review of the object would affect its content too.
 */
export function changeAround(
  object: CMathObject,
  change: Readonly<CReviewInfo> | undefined,
): Readonly<CReviewInfo> | undefined {
  const isSame = (info: Readonly<CReviewInfo> | undefined): boolean => isSameChange(info, change)
  const isAll = ({ content }: Pick<ItemParent, 'content'>): boolean =>
    content.every(item => {
      if (isTextRun(item)) return item.isEmpty() || isSame(item.reviewInfo)
      return (!isObject(item) || isSame(item.reviewInfo)) && (!isItemParent(item) || isAll(item))
    })
  return change && isAll(object) ? change : undefined
}
