import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { tieCopies } from '../../common/drawing/objects/shape/connector-ties'
import { createNotesFor, nameLists, withOtherTexts, type CopiedLists } from '../../common/clipboard/copied-resources'
import { paragraphsOf } from '../blocks/container-selection'
import type { Document } from '../document/document'
import { CMathObject } from '../math/objects/math-object'
import { Table } from '../tables/table'
import { CNoteContent } from '../sections/notes/note-content'
import { copyRow } from '../tables/table-content'
import type { CDocTableRow } from '../tables/table-row'
import type { BlockElement } from '../text/block-element'
import { CHyperlinkContainer } from '../text/containers/hyperlink-container'
import { CInlineContainer } from '../text/containers/inline-container'
import { parentsOf } from '../text/containers/item-rows'
import { isTextRun } from '../text/cursor/content-pos'
import type { ParagraphItem } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { CTextMark } from '../text/marks/text-mark'
import { correctContent } from '../text/paragraph/content-correction'
import { endRunOf, runsOf } from '../text/paragraph/paragraph-content'
import type { CParagraph } from '../text/paragraph/paragraph'
import type { CReviewInfo } from '../text/props/review-info'
import { drawnParagraphs } from '../text/run/drawn-texts'
import { CNoteElement } from '../text/run/note-references'
import type { CTextRun } from '../text/run/text-run'
import type { CopyOptions } from '../text/run/run-copy'
import { startsText, type TakenMarks } from './comments-and-bookmarks'
import { additionWithOldMark } from '../text/revisions/pending-revisions'
import type { RevisionRules } from './revision-rules'
import { AtomPlace, type TextPieces } from './text-pieces'

/** Copied items that are all in the same link, or all outside of links. */
export interface CopiedStretch {
  readonly link: CHyperlinkContainer | undefined
  readonly items: readonly ParagraphItem[]
}

interface MarkedPlace {
  /**
   * Whether the item is in a row that is marked as added. Such an item is only marked if it has a tracked change of its
   * own.
   */
  readonly isInRow?: boolean
}

/** Styles and lists of the base that copies use, by their ids in the second document. */
export interface UsedResources {
  readonly styleIds: ReadonlyMap<string, string>
  readonly lists: CopiedLists
}

/**
 * Copies content that only the second document has. The copies aren't in any text yet, and refer only to styles, lists
 * and notes of the base.
 */
export class PieceCopier {
  private readonly document: Document
  private readonly lists: CopiedLists
  private readonly rules: RevisionRules
  private readonly marks: TakenMarks
  private readonly options: CopyOptions
  /** Paragraphs of the last copies, which still refer to lists of the second document. */
  private readonly copied: CParagraph[] = []

  constructor(document: Document, used: UsedResources, rules: RevisionRules, marks: TakenMarks) {
    this.document = document
    this.lists = used.lists
    this.rules = rules
    this.marks = marks
    this.options = { styleIds: used.styleIds, withReviewInfo: true, withComments: true, withBookmarks: true }
  }

  /**
   * Copies the atoms from `from` up to but not including `to`. `isReplacing` says whether the copies replace other
   * text. See `TextPieces` for atoms.
   */
  copyStretch(
    { items, positions, marks }: TextPieces,
    from: number,
    to: number,
    isReplacing: boolean,
  ): readonly CopiedStretch[] {
    return this.copy(options => {
      const stretches: { link: CHyperlinkContainer | undefined; items: ParagraphItem[] }[] = []
      const add = (copy: ParagraphItem | undefined, link: CHyperlinkContainer | undefined): void => {
        const last = stretches.at(-1)
        if (copy && last && last.link === link) last.items.push(copy)
        else if (copy) stretches.push({ link, items: [copy] })
      }
      const inside = marks.filter(
        ({ mark, atom }) => from < atom + (startsText(mark) ? 1 : 0) && atom < to + (startsText(mark) ? 0 : 1),
      )
      const addMarks = (atom: number): void => {
        for (const placedMark of inside)
          if (placedMark.atom === atom) add(this.marks.copyOf(placedMark.mark), linkAround(placedMark.mark))
      }
      for (let atom = from; atom < to; atom++) {
        addMarks(atom)
        const item = items[atom]!
        const start = positions[atom]!
        const controlEnd = endOfControl({ items, positions }, atom, [from, to], isReplacing)
        if (controlEnd !== undefined) {
          const copy = this.markedCopy(item.copy(options))
          if (!copy?.isEmpty()) add(copy, linkAround(item))
          atom = controlEnd
          continue
        }
        const isNext = (next: number): boolean =>
          next < to &&
          items[next] === item &&
          positions[next]! > start &&
          !inside.some(placedMark => placedMark.atom === next)
        while (isNext(atom + 1)) atom++
        add(this.copyAtoms(item, start, positions[atom]! + 1, options), linkAround(item))
      }
      addMarks(to)
      const content = stretches.flatMap(stretch => stretch.items)
      createNotesFor([{ content }], this.document, options)
      for (const run of runsOf({ content })) this.copied.push(...drawnParagraphs(run), ...paragraphsInNotes(run))
      return stretches
    })
  }

  private copyAtoms(item: ParagraphItem, start: number, end: number, options: CopyOptions): ParagraphItem | undefined {
    if (start === AtomPlace.ControlStart || start === AtomPlace.ControlEnd) return undefined
    if (!isTextRun(item)) return this.markedCopy(item.copy(options))
    item.select(start, end)
    const copy = item.copy({ ...options, isSelectedOnly: true })
    item.removeSelection()
    return this.markedCopy(copy)
  }

  private markedCopy(copy: ParagraphItem | undefined): ParagraphItem | undefined {
    return copy && this.mark(copy) ? copy : undefined
  }

  /**
   * Copies paragraphs and tables. The copy is undefined if the element can't be copied or was removed by tracked
   * changes.
   */
  copyBlocks(elements: readonly BlockElement[]): readonly (BlockElement | undefined)[] {
    return this.copy(options => {
      const copies = elements.map(element => (this.isRemoved(element) ? undefined : element.copy(options)))
      this.finish(copies.filter(copy => copy !== undefined))
      for (const [i, element] of elements.entries()) {
        const copy = copies[i]
        const info = copy && isParagraph(copy) && isParagraph(element) && additionWithOldMark(element)
        if (info) endRunOf(copy)!.reviewInfo = info
      }
      return copies
    })
  }

  /** Whether the whole element has been removed by tracked changes. */
  private isRemoved(element: BlockElement): boolean {
    const isDropped = (info: Readonly<CReviewInfo> | undefined): boolean => this.rules.added(info) === 'dropped'
    if (element instanceof Table) return element.rows.every(row => isDropped(row.reviewInfo))
    return (
      isParagraph(element) &&
      isDropped(element.reviewInfo) &&
      [...runsOf(element)].every(run => run.isEmpty() || isDropped(run.reviewInfo))
    )
  }

  copyRow(row: CDocTableRow): CDocTableRow | undefined {
    if (this.rules.added(row.reviewInfo) === 'dropped') return undefined
    return this.copy(options => {
      const table = new Table()
      const copy = copyRow(row, table, options)
      table.putIn(0, [copy])
      this.finish([table])
      table.takeOut(0, 1)
      return copy
    })
  }

  /** Creates copies without recording this for undo, because they aren't in the document yet. */
  private copy<Result>(step: (options: CopyOptions) => Result): Result {
    const drawings: NonNullable<CopyOptions['drawings']> = new Map()
    const result = runWithoutHistory(() => {
      const copied = step({ ...this.options, drawings })
      tieCopies(drawings)
      return copied
    })
    // New lists are added to the document at once.
    nameLists(this.copied.splice(0), this.lists)
    return result
  }

  private finish(copies: readonly BlockElement[]): void {
    const paragraphs = paragraphsOf({ content: copies })
    for (const table of copies) if (table instanceof Table) this.markRows(table)
    createNotesFor(paragraphs, this.document, this.options)
    this.copied.push(...paragraphsOf({ content: withOtherTexts(copies) }))
    for (const paragraph of paragraphs) {
      this.markItems(paragraph, { isInRow: !copies.includes(paragraph) })
      correctContent(paragraph)
    }
  }

  private markRows(table: Table): void {
    for (const row of table.rows.toReversed()) {
      const info = this.rules.added(row.reviewInfo)
      if (info === 'dropped') table.takeOut(row.index, 1)
      else row.reviewInfo = info
    }
  }

  /** Marks the items of a paragraph as added, and removes those that must not be copied. */
  private markItems(parent: CParagraph | CInlineContainer, place: MarkedPlace = {}): void {
    for (let index = parent.content.length - 1; index >= 0; index--) {
      const item = parent.content[index]!
      if (!(item instanceof CTextMark)) {
        if (!this.mark(item, place)) parent.takeOut(index, 1)
        continue
      }
      parent.takeOut(index, 1)
      const copy = this.marks.copyOf(item)
      if (copy) parent.putIn(index, [copy])
    }
  }

  /** Marks an item as added. Returns false if it must not be copied. */
  private mark(item: ParagraphItem, place: MarkedPlace = {}): boolean {
    const isMarked = (isTextRun(item) || item instanceof CMathObject) && !(place.isInRow && !item.reviewInfo)
    if (isMarked) {
      const info = this.rules.added(item.reviewInfo)
      if (info !== 'dropped') item.reviewInfo = info
      else if (!isTextRun(item) || !item.holdsEndMark()) return false
    }
    if (item instanceof CInlineContainer) this.markItems(item, place)
    return true
  }
}

/**
 * Returns the end of a content control that begins with the atom `start`, if the whole control is copied. It is only
 * copied if adjacent text changes too. Otherwise just its text is copied, because a control alone would show its
 * placeholder after it is rejected.
 */
function endOfControl(
  { items, positions }: Pick<TextPieces, 'items' | 'positions'>,
  start: number,
  [from, to]: readonly [number, number],
  isReplacing: boolean,
): number | undefined {
  if (positions[start] !== AtomPlace.ControlStart) return undefined
  const end = items.indexOf(items[start]!, start + 1)
  const isText = (atom: number): boolean => from <= atom && atom < to && positions[atom]! >= 0
  return end > 0 && end < to && (isReplacing || isText(start - 1) || isText(end + 1)) ? end : undefined
}

const paragraphsInNotes = ({ elements }: CTextRun): readonly CParagraph[] =>
  elements.flatMap(element =>
    element instanceof CNoteElement && element.note instanceof CNoteContent
      ? paragraphsOf({ content: withOtherTexts(element.note.content) })
      : [],
  )

export function linkAround(item: ParagraphItem): CHyperlinkContainer | undefined {
  return parentsOf(item).find(parent => parent instanceof CHyperlinkContainer)
}
