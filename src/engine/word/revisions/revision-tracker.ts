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
/** In mm. */
const anchorTolerance = 0.001

/** Knows the tracked changes of a document, and which of them the screens show. */
export class CRevisionTracker {
  /** At the cursor, or only the one that the user has stepped to. The first is the one that he reviews. */
  shown: readonly ShownRevision[] = []
  /** The user has stepped to this one. It is shown alone until the cursor leaves it. */
  current: ShownRevision | undefined = undefined
  /** What was selected with it. */
  selectedBy = ''
  /** One has just been accepted or rejected: what its place belongs to now comes next. */
  goesOn = false

  private readonly everyParagraph: () => readonly CParagraph[]
  private isVisible = true
  private anchor: ReviewAnchor | undefined = undefined
  /** Of elements that have not changed since they were asked for. */
  private readonly known = new WeakMap<CDocElementBase, readonly Revision[]>()
  /** What elements had before they changed. */
  private readonly earlier = new WeakMap<CDocElementBase, readonly Revision[]>()
  private moves: ReadonlyMap<string, MovedText> = new Map()
  /** Those with marks of moves, when the document was looked through last; undefined before. */
  private withMarks: ReadonlySet<CDocElementBase> | undefined = undefined
  private readonly changed = new Set<CDocElementBase>()

  /** `everyParagraph` answers those of all texts, in their order. */
  constructor(everyParagraph: () => readonly CParagraph[]) {
    this.everyParagraph = everyParagraph
  }

  /** The element may have other changes now: they are collected again when somebody asks. */
  elementChanged(element: CDocElementBase): void {
    const revisions = this.known.get(element)
    if (revisions) this.known.delete(element)
    if (revisions && revisions.length > 0) this.earlier.set(element, revisions)
    if (this.withMarks) this.changed.add(element)
  }

  /**
   * Those of a table are about its rows and its formatting; what its text has belongs to the paragraphs. A change that says what it
   * said before is the same object.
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
      const known = found.map(revision => earlier.find(held => isSameRevision(held, revision)) ?? revision)
      revisions = known.length > 0 ? known : noRevisions
      this.known.set(element, revisions)
    }
    return revisions
  }

  // What is shown

  /** Takes over what stands at the cursor. Answers whether the screens have to know. */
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
        // All parts of a move are the same change.
        if (!shown.some(held => isSameChange(held, added))) shown.push(added)
      }
      this.shown = shown
    }
    const isSame = before.length === this.shown.length && before.every((held, i) => isSameChange(held, this.shown[i]!))
    return !isSame || wasVisible !== isVisible
  }

  /** The screens can show something there. Answers whether they have to move it: it is about the same change as before. */
  moveAnchor(anchor: ReviewAnchor | undefined): boolean {
    const { anchor: before, current } = this
    this.anchor = anchor
    if (!current || !anchor || !before) return false
    const isNear = (a: number, b: number): boolean => Math.abs(a - b) <= anchorTolerance
    return anchor.page !== before.page || !isNear(anchor.x, before.x) || !isNear(anchor.y, before.y)
  }

  /** A part of a move is shown with all that was moved. */
  asShown(revision: Revision): ShownRevision {
    return groupMove(revision, this.movedTexts, paragraph => this.getRevisions(paragraph)) ?? revision
  }

  /** False for a change that has been accepted or rejected, or whose text is another one now. */
  isCurrent(revision: ShownRevision): boolean {
    const members = isMoveRevision(revision) ? revision.members : [revision]
    return members.every(member => this.getRevisions(member.element).includes(member))
  }

  // Moves

  /** Looked for again only when marks may have come, gone or changed their places. */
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

  /** Text that was moved under this name stands at its new place. */
  hasMove(name: string): boolean {
    return this.everyParagraph().some(paragraph =>
      moveMarksOf(paragraph).some(mark => mark.name === name && !mark.isFrom),
    )
  }

  /** Takes away the marks around the new place of a move, which is made again. */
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
