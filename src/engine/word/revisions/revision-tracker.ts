import type { CDocElementBase } from '../text/paragraph/doc-element-base'
import type { RevisionList } from '../text/revisions/review-request'

/** The tracked changes of a document, as text and its containers know them. */
export interface CRevisionTracker extends RevisionList {
  /** The element may have other changes now: they are collected again when somebody asks. */
  elementChanged(element: CDocElementBase): void
  /** Text that was moved under this name stands at its new place. */
  hasMove(name: string): boolean
  /** Takes away the marks around the new place of a move, which is made again. */
  removeMoveDestination(name: string): void
}
