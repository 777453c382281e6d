import type { CReviewInfo } from '../text/props/review-info'

type Info = Readonly<CReviewInfo> | undefined

/** Decides which tracked changes the differences between two texts become. */
export interface RevisionRules {
  /** Returns the tracked change for text that only the base has. `before` is its current one. */
  removed(before: Info): Info
  /**
   * Returns the tracked change for copied text that only the second document has, or 'dropped' if it must not be
   * copied.
   */
  added(info: Info): Info | 'dropped'
  /** Returns the tracked change for text that both documents have. Without this function, the current one is kept. */
  common?(before: Info, second: Info): Info
}
