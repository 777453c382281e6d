import type { CParagraph } from '../paragraph/paragraph'
import { endRunOf, runsOf } from '../paragraph/paragraph-content'
import { isParagraph } from '../layout/paragraph-spacing'
import { c_oZylRevisionsMove, CReviewInfo, ReviewType } from '../props/review-info'

type Info = Readonly<CReviewInfo> | undefined

const { Added, Removed, Common } = ReviewType
const { NoMove } = c_oZylRevisionsMove

const typeOf = (info: Info): ReviewType => info?.Type ?? Common
const isMove = (info: Info): boolean => (info?.MoveType ?? NoMove) !== NoMove

/** Returns `info` with the earlier change of the same text added to it. */
function withEarlier(info: Readonly<CReviewInfo>, earlier: Info): Readonly<CReviewInfo> {
  if (typeOf(earlier) === Common) return info
  const next = info.copy()
  next.PrevType = earlier?.Type
  next.PrevInfo = earlier
  return next.share()
}

/**
 * Returns the tracked change of text that has two of them, for example one in each of two compared documents, or its own
 * and that of its table row. Text that was added by one change and removed by the other keeps both.
 */
export function pendingRevision(base: Info, second: Info): Info {
  const [type, other] = [typeOf(base), typeOf(second)]
  if (!second || other === Common) return base
  if (isMove(second) && !isMove(base)) return withEarlier(second, base)
  if (type === Common || !base) return second
  if (type === Removed && base.PrevInfo) return base
  if (type === other) return type === Removed && second.PrevInfo ? withEarlier(base, second.PrevInfo) : base
  return type === Removed ? withEarlier(base, second) : withEarlier(second, second.PrevInfo ?? base)
}

/** Returns the tracked change as a plain addition or removal, for moves of which only one end was taken over. */
export function withoutMove(info: Info): Info {
  if (!info || !isMove(info)) return info
  const plain = info.copy()
  plain.MoveType = undefined
  return plain.share()
}

/** Returns the tracked change that added a text, even if the text was removed later. */
export function firstAddition(info: Info): Info {
  if (isAddition(info)) return info
  return info?.PrevType === Added ? (info.PrevInfo ?? new CReviewInfo()) : undefined
}

export const isAddition = (info: Info): boolean => typeOf(info) === Added
export const isRemoval = (info: Info): boolean => typeOf(info) === Removed

/**
 * Returns the tracked change that added a whole paragraph when the user pressed Enter at the end of the previous one.
 * In that case the previous paragraph has the new paragraph mark, and this one has the old mark.
 */
export function additionWithOldMark(paragraph: CParagraph): Info {
  const before = paragraph.previous
  const mark = endRunOf(paragraph)
  if (!before || !isParagraph(before) || !mark || typeOf(mark.reviewInfo) !== Common) return undefined
  const isNew = [...runsOf(paragraph)].every(run => run === mark || run.isEmpty() || firstAddition(run.reviewInfo))
  const info = endRunOf(before)?.reviewInfo
  return isNew && isAddition(info) ? info : undefined
}
