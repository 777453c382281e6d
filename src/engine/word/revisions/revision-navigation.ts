import type { BlockElement } from '../text/block-element'
import type { Direction } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { c_oZylRevisionsChangeType, type Revision } from '../text/revisions/revision'
import { isMoveRevision, type ShownRevision } from './moved-text-groups'
import type { CRevisionTracker } from './revision-tracker'

const { ParaAdd, ParaRem } = c_oZylRevisionsChangeType

/** Where somebody looks for a change who has not stepped to one yet. */
export interface SearchStart {
  readonly element: BlockElement
  /** Whether a change of that element lies in the direction of the search. */
  readonly isAhead: (revision: Revision) => boolean
}

/**
 * The change after the one that the user has stepped to, or before it; without one, after the cursor. Goes round the whole document,
 * but stays at a change when no other element has one. `elementsFrom` answers what follows an element, and at last itself.
 */
export function findNextRevision(
  tracker: CRevisionTracker,
  direction: Direction,
  start: SearchStart,
  elementsFrom: (element: BlockElement) => Iterable<BlockElement>,
): ShownRevision | undefined {
  const { current } = tracker
  const inOrder = (revisions: readonly Revision[]): readonly Revision[] =>
    direction > 0 ? revisions : revisions.toReversed()
  const members = current && inOrder(isMoveRevision(current) ? current.members : [current])
  const last = members?.at(-1)
  const isOther = (revision: Revision): boolean => !members?.includes(revision)

  const from = last ? (last.element as BlockElement) : start.element
  const own = inOrder(tracker.getRevisions(from))
  let found = last ? own.slice(own.indexOf(last) + 1).find(isOther) : own.find(start.isAhead)
  if (!found) {
    for (const element of elementsFrom(from)) {
      // One that waits for others may wait for some of its own element.
      if (last && element === from && !tracker.goesOn) break
      found = inOrder(tracker.getRevisions(element)).find(isOther)
      if (found) break
    }
  }
  return found ? tracker.asShown(found) : current
}

/** What changes with the elements when their changes are accepted or rejected: without its mark, a paragraph joins the next one. */
export function elementsTouched(revisions: readonly Revision[], accepts: boolean): ReadonlySet<BlockElement> {
  const touched = new Set<BlockElement>()
  for (const { element, kind } of revisions) {
    touched.add(element as BlockElement)
    if (kind === (accepts ? ParaRem : ParaAdd) && isParagraph(element.next)) touched.add(element.next)
  }
  return touched
}
