import type { CParagraph } from '../text/paragraph/paragraph'
import { endRunOf, runsOf } from '../text/paragraph/paragraph-content'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { c_oZylRevisionsMove, CReviewInfo, ReviewType } from '../text/props/review-info'

type Info = Readonly<CReviewInfo> | undefined

const { Added, Removed, Common } = ReviewType
const { NoMove } = c_oZylRevisionsMove

const typeOf = (info: Info): ReviewType => info?.Type ?? Common
const isMove = (info: Info): boolean => (info?.MoveType ?? NoMove) !== NoMove

/** What was known of the text before its present change. */
function withEarlier(info: Readonly<CReviewInfo>, earlier: Info): Readonly<CReviewInfo> {
  if (typeOf(earlier) === Common) return info
  const next = info.copy()
  next.PrevType = earlier?.Type
  next.PrevInfo = earlier
  return next.share()
}

/**
 * What a text of the base gets that the second document has too, where both can have tracked changes: a change that only the second
 * knows comes along, with its author and date. Text that one of them has added and the other removed is both.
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

/** Of a move, only one place has come: it is a plain change. */
export function withoutMove(info: Info): Info {
  if (!info || !isMove(info)) return info
  const plain = info.copy()
  plain.MoveType = undefined
  return plain.share()
}

/** The addition by which a text came, even if it was removed since. */
export function firstAddition(info: Info): Info {
  if (isAddition(info)) return info
  return info?.PrevType === Added ? (info.PrevInfo ?? new CReviewInfo()) : undefined
}

export const isAddition = (info: Info): boolean => typeOf(info) === Added
export const isRemoval = (info: Info): boolean => typeOf(info) === Removed

/**
 * How the whole paragraph was added, when somebody has pressed Enter at the end of the one before: that has got the new mark then, and
 * this one its old one.
 */
export function additionWithOldMark(paragraph: CParagraph): Info {
  const before = paragraph.previous
  const mark = endRunOf(paragraph)
  if (!before || !isParagraph(before) || !mark || typeOf(mark.reviewInfo) !== Common) return undefined
  const isNew = [...runsOf(paragraph)].every(run => run === mark || run.isEmpty() || firstAddition(run.reviewInfo))
  const info = endRunOf(before)?.reviewInfo
  return isNew && isAddition(info) ? info : undefined
}
