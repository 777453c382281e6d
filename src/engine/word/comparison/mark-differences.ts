import { CInlineContentControl } from '../controls/inline-control'
import { removePlaceholder } from '../controls/placeholder'
import { CMathObject, objectReviewInfo } from '../math/objects/math-object'
import { rowReviewInfo } from '../tables/row-cell-changes'
import { addTableRow } from '../tables/table-content'
import { Table } from '../tables/table'
import type { CDocTableRow } from '../tables/table-row'
import type { BlockElement } from '../text/block-element'
import { insertItems, partRun } from '../text/containers/item-rows'
import { isTextRun } from '../text/cursor/content-pos'
import type { ItemParent, ParagraphItem } from '../text/item-contract'
import type { CTextMark } from '../text/marks/text-mark'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraph } from '../text/paragraph/paragraph'
import { endRunOf, isItemParent } from '../text/paragraph/paragraph-content'
import { isolate } from '../text/revisions/run-revisions'
import { runReviewInfo } from '../text/run/run-changes'
import type { CTextRun } from '../text/run/text-run'
import { linkAround, type CopiedStretch, type PieceCopier } from './copied-pieces'
import { additionWithOldMark } from '../text/revisions/pending-revisions'
import type { TextEdit } from './pair-pieces'
import type { RevisionRules } from './revision-rules'
import { AtomPlace, signatureOfLink, type TextPieces } from './text-pieces'

/** Yields the items that hold a range of atoms, from last to first, with the positions of the range in each run. */
export function* partsBetween(
  { items, positions }: TextPieces,
  from: number,
  to: number,
): Generator<{ readonly item: ParagraphItem; readonly start: number; readonly end: number }> {
  // Starts at the end, because splitting a run keeps the text before the split in it.
  for (let atom = to - 1; atom >= from; atom--) {
    const item = items[atom]!
    const end = positions[atom]! + 1
    while (atom > from && items[atom - 1] === item && positions[atom - 1]! >= 0) atom--
    yield { item, start: positions[atom]!, end }
  }
}

/** Writes the differences between two texts into the base as tracked changes. */
export class DifferenceMarker {
  private readonly rules: RevisionRules
  private readonly copier: PieceCopier

  constructor(rules: RevisionRules, copier: PieceCopier) {
    this.rules = rules
    this.copier = copier
  }

  /** Replaces a stretch of text. The edits of a paragraph must be applied from last to first. */
  replace(paragraph: CParagraph, base: TextPieces, second: TextPieces, edit: TextEdit): void {
    const { from, to, secondFrom, secondTo } = edit
    const added = secondTo > secondFrom ? this.copier.copyStretch(second, secondFrom, secondTo, to > from) : []
    if (added.length > 0) insertStretches(paragraph, base, to, added)
    for (const { item, start, end } of partsBetween(base, from, to)) {
      if (isTextRun(item)) this.markRunRemoved(isolate(item, start, end))
      else if (start === AtomPlace.Whole) this.markRemoved(item)
    }
  }

  /** Inserts a mark, such as the start of a comment, before the atom `at` or after the one before it. */
  addMark(paragraph: CParagraph, base: TextPieces, at: number, mark: CTextMark): void {
    const isInControl = base.positions[at - 1] === AtomPlace.ControlStart
    let place: ItemPlace = { parent: paragraph, index: 0 }
    if (at > 0 && !isInControl) place = placeBehind(base, at - 1)
    else if (at < base.items.length) place = placeBefore(base, at)
    insertItems(place.parent, place.index, [mark])
  }

  private markRunRemoved(run: CTextRun): void {
    runReviewInfo.set(run, this.rules.removed(run.reviewInfo))
  }

  /** Marks an item and everything in it as removed. */
  private markRemoved(item: ParagraphItem): void {
    if (isTextRun(item)) this.markRunRemoved(item)
    else if (item instanceof CMathObject) objectReviewInfo.set(item, this.rules.removed(item.reviewInfo))
    if (isItemParent(item)) for (const inner of item.content) this.markRemoved(inner)
  }

  removeBlocks(elements: readonly BlockElement[]): void {
    for (const element of elements) {
      if (element instanceof Table) for (const row of element.rows) this.removeRow(row)
      if (!isParagraph(element)) continue
      const mark = endRunOf(element)
      for (const item of element.content) {
        // Accepting the removal of this mark would also remove the section.
        if (item !== mark || !(element.sectPr || additionWithOldMark(element))) this.markRemoved(item)
      }
    }
  }

  removeRow(row: CDocTableRow): void {
    rowReviewInfo.set(row, this.rules.removed(row.reviewInfo))
  }

  /** Returns copies of blocks, by their originals. The copies are not inserted anywhere yet. */
  copyBlocks(elements: readonly BlockElement[]): ReadonlyMap<BlockElement, BlockElement> {
    const copies = this.copier.copyBlocks(elements)
    const found = new Map<BlockElement, BlockElement>()
    for (const [i, element] of elements.entries()) if (copies[i]) found.set(element, copies[i])
    return found
  }

  insertRow(table: Table, index: number, row: CDocTableRow): void {
    const copy = this.copier.copyRow(row)
    if (copy) addTableRow(table, index, 0, copy)
  }
}

interface ItemPlace {
  readonly parent: ItemParent
  readonly index: number
}

/**
 * Inserts copies before the atom `at`. Copies from a link are added to the neighbouring link if it has the same target.
 */
function insertStretches(
  paragraph: CParagraph,
  base: TextPieces,
  at: number,
  stretches: readonly CopiedStretch[],
): void {
  const [before, behind] = [base.items[at - 1], base.items[at]]
  const [linkBefore, linkBehind] = [before && linkAround(before), behind && linkAround(behind)]
  const isInside = linkBefore !== undefined && linkBefore === linkBehind
  const leadsTo = (link: typeof linkBefore, { link: other }: CopiedStretch): boolean =>
    link !== undefined && other !== undefined && signatureOfLink(link) === signatureOfLink(other)
  // At the start of a text, each stretch is inserted before this item.
  let following: ParagraphItem | undefined = linkBehind
  for (const [i, stretch] of [...stretches.entries()].toReversed()) {
    const { link, items } = stretch
    let place: ItemPlace
    let isWrapped = link !== undefined
    if (isInside || (i === 0 && leadsTo(linkBefore, stretch))) {
      place = placeBehind(base, at - 1)
      isWrapped = false
    } else if (i === stretches.length - 1 && leadsTo(linkBehind, stretch)) {
      place = placeBefore(base, at)
      isWrapped = false
    } else if (linkBefore?.parent) {
      const { parent } = linkBefore
      place = { parent, index: parent.content.indexOf(linkBefore) + 1 }
    } else if (before) place = placeBehind(base, at - 1)
    else if (following?.parent) place = { parent: following.parent, index: following.parent.content.indexOf(following) }
    else if (behind) place = placeBefore(base, at)
    else place = { parent: paragraph, index: 0 }
    const added = isWrapped && link ? [link.createAlike().fill(items)] : items
    insertItems(place.parent, place.index, added)
    if (place.parent !== linkBehind) following = added[0]
  }
}

function placeBehind({ items, positions }: TextPieces, atom: number): ItemPlace {
  const item = items[atom]!
  const position = positions[atom]!
  if (position === AtomPlace.ControlStart && item instanceof CInlineContentControl) {
    removePlaceholder(item)
    return { parent: item, index: 0 }
  }
  const parent = item.parent!
  const index = isTextRun(item) ? partRun({ run: item, position: position + 1 }) : parent.content.indexOf(item) + 1
  return { parent, index }
}

/** Returns the place before an atom, which must be the first one of its run. */
function placeBefore({ items, positions }: TextPieces, atom: number): ItemPlace {
  const item = items[atom]!
  if (positions[atom] === AtomPlace.ControlEnd && isItemParent(item)) {
    return { parent: item, index: item.content.length }
  }
  const parent = item.parent!
  return { parent, index: parent.content.indexOf(item) }
}
