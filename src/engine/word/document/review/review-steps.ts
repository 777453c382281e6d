import { isMoveRevision, type ShownRevision } from '../../revisions/moved-text-groups'
import { findNextRevision } from '../../revisions/revision-navigation'
import type { Direction } from '../../text/item-contract'
import { CParagraph } from '../../text/paragraph/paragraph'
import { showSelectedText } from '../actions'
import type { Document } from '../document'
import { layOutToHeader } from '../search/search-walk'
import { elementsFrom } from './change-search'
import { describeSelection, searchStart, selectRevision } from './review-selection'

/** Selects the next or previous change. */
export function stepToNext(document: Document, direction: Direction): void {
  leaveReviewed(document)
  const start = searchStart(document, direction)
  const found =
    start &&
    findNextRevision(document.revisions, direction, start, element => elementsFrom(document, element, direction))
  document.revisions.continues = false
  if (found) stepTo(document, found)
}

/** Selects a change. It stays the current one until the cursor leaves it. */
export function stepTo(document: Document, revision: ShownRevision): void {
  const { revisions } = document
  const { element } = (isMoveRevision(revision) ? revision.members[0] : revision) ?? {}
  if (element instanceof CParagraph) layOutToHeader(document, element)
  selectRevision(document, revision)
  showSelectedText(document)
  revisions.current = revision
  revisions.selectedBy = describeSelection(document)
}

/** Forgets the current change if the cursor has left it or if it no longer exists. */
export function leaveReviewed(document: Document): void {
  const { revisions } = document
  const { current, selectedBy } = revisions
  if (current && revisions.isCurrent(current) && describeSelection(document) === selectedBy) return
  revisions.current = undefined
}
