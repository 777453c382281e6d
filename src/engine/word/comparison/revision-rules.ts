import type { CReviewInfo } from '../text/props/review-info'

type Info = Readonly<CReviewInfo> | undefined

/** Which tracked changes come of the differences of two texts. */
export interface RevisionRules {
  /** What a text gets that only the base has. `before` is what it has now. */
  removed(before: Info): Info
  /** What the copy of a text gets that only the second document has; 'dropped': it is not copied. */
  added(info: Info): Info | 'dropped'
  /** What a text gets that both have. Missing: it stays as it is. */
  common?(before: Info, second: Info): Info
}
