import { removeItem } from '../text/containers/item-rows'
import { CMoveMark } from '../text/marks/move-mark'
import type { CDocElementBase } from '../text/paragraph/doc-element-base'
import { CParagraph } from '../text/paragraph/paragraph'
import { endRunOf } from '../text/paragraph/paragraph-content'
import { isSameRevision, type Revision } from '../text/revisions/revision'
import { collectRevisions, type ReviewAnchor } from '../text/revisions/revisions-collector'
import { removeItems } from '../text/run/run-content'
import { collectTableRevisions } from '../tables/table-revisions'
import { Table } from '../tables/table'
import {
  findMovedTexts,
  groupMove,
  isMoveRevision,
  moveMarksOf,
  type MovedText,
  type ShownRevision,
} from './moved-text-groups'
import { revisionListener } from './revision-list'

const noRevisions: readonly Revision[] = []
/** Distance in mm up to which the anchor counts as unmoved. */
const anchorTolerance = 0.001

/** Keeps track of all tracked changes in a document, and of those that the app's screens show. */
export class CRevisionTracker {
  /** Changes at the cursor, or only the one that the user has stepped to. The user reviews the first of them. */
  shown: readonly ShownRevision[] = []
  /** The change that the user has stepped to. It is shown alone until the cursor leaves it. */
  current: ShownRevision | undefined = undefined
  /**
   * Description of the selection when `current` was selected. The cursor has left the change if it is different now.
   */
  selectedBy = ''
  /** Whether a change has just been accepted or rejected, so that the next one can be in the same element. */
  continues = false

  private readonly everyParagraph: () => readonly CParagraph[]
  private isVisible = true
  private anchor: ReviewAnchor | undefined = undefined
  /** Changes of elements that haven't changed since they were last collected. */
  private readonly known = new WeakMap<CDocElementBase, readonly Revision[]>()
  /** Changes that elements had before they changed. */
  private readonly earlier = new WeakMap<CDocElementBase, readonly Revision[]>()
  private moves: ReadonlyMap<string, MovedText> = new Map()
  /**
   * Elements that contained marks of moves at the last search through the document. Undefined before the first search.
   */
  private withMarks: ReadonlySet<CDocElementBase> | undefined = undefined
  private readonly changed = new Set<CDocElementBase>()

  /** Creates a tracker. `everyParagraph` returns the paragraphs of all texts in reading order. */
  constructor(everyParagraph: () => readonly CParagraph[]) {
    this.everyParagraph = everyParagraph
  }

  /** Called when the tracked changes of an element may have changed. They are collected again when they are needed. */
  elementChanged(element: CDocElementBase): void {
    const revisions = this.known.get(element)
    if (revisions) this.known.delete(element)
    if (revisions && revisions.length > 0) this.earlier.set(element, revisions)
    if (this.withMarks) this.changed.add(element)
  }

  /**
   * Returns the tracked changes of an element. For a table, these are the changes of its rows and formatting; those of
   * its text belong to the paragraphs. A change that has the same content as before is the same object.
   */
  getRevisions(element: CDocElementBase): readonly Revision[] {
    let revisions = this.known.get(element)
    if (!revisions) {
      const found: Revision[] = []
      const list = revisionListener(revision => void found.push(revision))
      if (element instanceof Table) collectTableRevisions(element, list)
      else if (element instanceof CParagraph) collectRevisions(element, list)
      const earlier = this.earlier.get(element) ?? noRevisions
      this.earlier.delete(element)
      const known = found.map(
        revision => earlier.find(earlierRevision => isSameRevision(earlierRevision, revision)) ?? revision,
      )
      revisions = known.length > 0 ? known : noRevisions
      this.known.set(element, revisions)
    }
    return revisions
  }

  // Shown changes

  /** Sets the changes at the cursor, and returns whether the app's screens have to be updated. */
  update(found: Iterable<Revision>, isVisible: boolean): boolean {
    const before = this.shown
    const wasVisible = this.isVisible
    this.isVisible = isVisible
    if (this.current) {
      this.shown = [this.current]
    } else {
      const shown: ShownRevision[] = []
      for (const revision of found) {
        const added = this.asShown(revision)
        // All parts of a move are shown as the same change.
        if (!shown.some(change => isSameChange(change, added))) shown.push(added)
      }
      this.shown = shown
    }
    const isSame =
      before.length === this.shown.length && before.every((change, i) => isSameChange(change, this.shown[i]!))
    return !isSame || wasVisible !== isVisible
  }

  /**
   * Sets the place beside which the app's screens show the changes. Returns whether the change that the user has
   * stepped to is now in a different place.
   */
  moveAnchor(anchor: ReviewAnchor | undefined): boolean {
    const { anchor: before, current } = this
    this.anchor = anchor
    if (!current || !anchor || !before) return false
    const isNear = (a: number, b: number): boolean => Math.abs(a - b) <= anchorTolerance
    return anchor.page !== before.page || !isNear(anchor.x, before.x) || !isNear(anchor.y, before.y)
  }

  /** Returns the change as it is shown: part of a move is shown with everything that was moved. */
  asShown(revision: Revision): ShownRevision {
    return groupMove(revision, this.movedTexts, paragraph => this.getRevisions(paragraph)) ?? revision
  }

  /** Whether the change still exists. False if it was accepted or rejected, or if its text has changed. */
  isCurrent(revision: ShownRevision): boolean {
    const members = isMoveRevision(revision) ? revision.members : [revision]
    return members.every(member => this.getRevisions(member.element).includes(member))
  }

  // Moves

  /** Moved texts by name. They are searched again only if marks may have been added, removed or moved. */
  get movedTexts(): ReadonlyMap<string, MovedText> {
    const { withMarks, changed } = this
    const isKnown = withMarks && ![...changed].some(element => withMarks.has(element) || hasMoveMarks(element))
    changed.clear()
    if (isKnown) return this.moves
    const paragraphs = this.everyParagraph()
    this.withMarks = new Set(paragraphs.filter(hasMoveMarks))
    this.moves = this.withMarks.size > 0 ? findMovedTexts(paragraphs) : new Map()
    return this.moves
  }

  /** Whether the document contains the new place of a move with this name. */
  hasMove(name: string): boolean {
    return this.everyParagraph().some(paragraph =>
      moveMarksOf(paragraph).some(mark => mark.name === name && !mark.isFrom),
    )
  }

  /** Removes the marks around the new place of a move, because the text is moved to yet another place. */
  removeMoveDestination(name: string): void {
    this.removeMoveMarks(name, { onlyTo: true })
  }

  removeMoveMarks(name: string, { onlyTo = false } = {}): void {
    for (const paragraph of this.everyParagraph()) {
      for (const mark of moveMarksOf(paragraph)) {
        if (mark.name !== name || (onlyTo && mark.isFrom)) continue
        const run = endRunOf(paragraph)
        if (mark instanceof CMoveMark) removeItem(mark)
        else if (run) removeItems(run, run.elements.indexOf(mark), 1)
      }
    }
  }
}

const hasMoveMarks = (element: CDocElementBase): boolean =>
  element instanceof CParagraph && moveMarksOf(element).length > 0

function isSameChange(a: ShownRevision, b: ShownRevision): boolean {
  if (a === b) return true
  if (!isMoveRevision(a) || !isMoveRevision(b)) return false
  return a.members.length === b.members.length && a.members.every((member, i) => member === b.members[i])
}
