import type { BlockElement } from '../text/block-element'
import type { Direction } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { c_oZylRevisionsChangeType, type Revision } from '../text/revisions/revision'
import { isMoveRevision, type ShownRevision } from './moved-text-groups'
import type { CRevisionTracker } from './revision-tracker'

const { ParaAdd, ParaRem } = c_oZylRevisionsChangeType

/** Place at which the search for tracked changes starts if the user has not stepped to one yet. */
export interface SearchStart {
  readonly element: BlockElement
  /** Whether a change of `element` is further on in the direction of the search. */
  readonly isAhead: (revision: Revision) => boolean
}

/**
 * Returns the next or previous tracked change, starting from the one that the user has stepped to, or else from the
 * cursor. The search goes round the whole document, and returns the current change if there is no other one.
 * `elementsFrom` yields the elements that follow an element in the direction of the search, and finally that element
 * itself.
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
  const elementRevisions = inOrder(tracker.getRevisions(from))
  let found = last
    ? elementRevisions.slice(elementRevisions.indexOf(last) + 1).find(isOther)
    : elementRevisions.find(start.isAhead)
  if (!found) {
    for (const element of elementsFrom(from)) {
      found = inOrder(tracker.getRevisions(element)).find(isOther)
      if (found) break
    }
  }
  return found ? tracker.asShown(found) : current
}

/**
 * Returns the elements that change when tracked changes are accepted or rejected. This includes a paragraph that is
 * joined with the previous one.
 */
export function elementsTouched(revisions: readonly Revision[], accepts: boolean): ReadonlySet<BlockElement> {
  const touched = new Set<BlockElement>()
  for (const { element, kind } of revisions) {
    touched.add(element as BlockElement)
    if (kind === (accepts ? ParaRem : ParaAdd) && isParagraph(element.next)) touched.add(element.next)
  }
  return touched
}
