import { coEditing } from '../../common/base/co-editing/co-editing-manager'
import { LockCheckKind, type LockCheck } from '../../common/base/co-editing/object-lock'
import type { CBlockContainer } from '../blocks/block-container'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { isSelectionUse } from '../blocks/container-selection'
import { checkLock } from '../blocks/text-queries'
import type { CDocTableCell } from '../tables/table-cell'
import type { BlockElement } from '../text/block-element'
import type { Direction } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraphContentPos } from '../text/cursor/content-pos'
import { selectionEnds } from '../text/cursor/cursor-moves'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { endRunOf, runsOf } from '../text/paragraph/paragraph-content'
import { getContentPos, getEndPos, getStartPos } from '../text/cursor/paragraph-selection'
import { elementBefore, elementBehind, placeAt, type PlacedElement, type TextPlace } from '../text/cursor/text-walk'
import type { CTextRun } from '../text/run/text-run'
import { isInLockedControl } from './control-rights'
import type { Document } from './document'
import { currentText } from './position-types'
import { shareRange } from './range-marks'
import { elementsOf } from './review/change-search'
import { selectedTexts } from './selected-texts'

/** Parts of the document that a command changes in addition to the selection. */
export type LockedParts =
  | { readonly elements: readonly BlockElement[]; readonly kind: LockCheckKind }
  /** Table cells that change as a whole, for example because their row is removed. */
  | { readonly cells: readonly CDocTableCell[] }
  | { readonly headersFooters: true }
  /** Settings of all sections. */
  | { readonly sections: true }

/**
 * Whether a command can't change the selection, because another user has locked it or the document doesn't allow it.
 */
export function isSelectionLocked(document: Document, kind: LockCheckKind, parts?: LockedParts): boolean {
  const { editor } = document
  // If only some ranges can be edited, nothing outside the selection can be changed, except for cells in such ranges.
  const isOutside = parts !== undefined && editor?.isLimitedToRanges === true && !isInOpenCells(document, parts)
  if (editor && (isOutside || !editor.permits('edit', kind))) {
    editor.refuse()
    return true
  }
  return coEditing.isLocked(check => {
    if (kind !== LockCheckKind.CheckNone) for (const text of selectedTexts(document)) checkLock(text, check, kind)
    if (parts) checkParts(document, check, parts)
    if (isInLockedControl(document, kind)) check.refuse()
  })
}

function checkParts({ headersFooters, sections, id }: Document, check: LockCheck, parts: LockedParts): void {
  if ('headersFooters' in parts) check.add(headersFooters.lock, `${id}.headers`)
  else if ('sections' in parts) check.add(sections.lock, `${id}.sections`)
  else if ('elements' in parts) for (const element of parts.elements) element.checkLock(check, parts.kind)
}

/** Whether the parts are table cells, and all text in them is in ranges that the user can edit. */
function isInOpenCells({ rangeMarks }: Document, parts: LockedParts): boolean {
  const isOpen = (run: CTextRun): boolean => rangeMarks.getRangesAt({ run, position: 0 }).size > 0
  const isParagraphOpen = (paragraph: CParagraph): boolean => {
    const runs = [...runsOf(paragraph)]
    const filled = runs.filter(run => !run.isEmpty() && !run.holdsEndMark())
    return filled.length > 0 ? filled.every(isOpen) : runs.some(isOpen)
  }
  if (!('cells' in parts)) return false
  return parts.cells.every(({ content }) =>
    [...elementsOf(content.content, 1)].filter(isParagraph).every(isParagraphOpen),
  )
}

/**
 * Whether the selection is in a range that the user can edit although the document is restricted. Deleting across the
 * edge of a range is not possible.
 */
export function isSelectionInRangeMarks(document: Document, kind: LockCheckKind): boolean {
  if (document.rangeMarks.all.size === 0) return false
  return selectedTexts(document).every(text => isInRangeMarks(document, text, kind))
}

function isInRangeMarks(document: Document, text: CBlockContainer, kind: LockCheckKind): boolean {
  const { rangeMarks } = document
  if (isSelectionUse(text)) {
    const first = getCurrentParagraph(text, { inSelection: 'first' })
    const last = getCurrentParagraph(text, { inSelection: 'last' })
    const start = first && placeAt(first, selectionEdge(first, 'start'))
    const end = last && placeAt(last, selectionEdge(last, 'end'))
    if (!start || !end) return false
    // Only the selected text has to be in the range. The places at its ends can be outside the marks.
    const [begin, behind] = [elementBehind(start) ?? start, elementBefore(end) ?? end]
    return shareRange(rangeMarks.getRangesAt(begin), rangeMarks.getRangesAt(behind))
  }
  const paragraph = getCurrentParagraph(text)
  const place = paragraph && placeAt(paragraph, getContentPos(paragraph))
  if (!place) return false
  if (kind === LockCheckKind.CheckRemove) return isTextInRange(document, place, -1, 1)
  if (kind === LockCheckKind.CheckDelete) return isTextInRange(document, place, 1, 1)
  return rangeMarks.getRangesAt(place).size > 0
}

/**
 * Whether the text beside the cursor is in the same editable range. The lengths are in UTF-16 units, because keyboards
 * can replace more than one character.
 */
export function isTextAroundInRangeMarks(document: Document, before: number, after: number): boolean {
  const paragraph = getCurrentParagraph(currentText(document))
  const place = paragraph && placeAt(paragraph, getContentPos(paragraph))
  return !!place && isTextInRange(document, place, -1, before) && isTextInRange(document, place, 1, after)
}

/** Whether all places are in one range that the user can edit. Always true if editing isn't limited to ranges. */
export function mayChangeTexts({ editor, rangeMarks }: Document, [first, ...others]: readonly TextPlace[]): boolean {
  if (!first || editor?.isLimitedToRanges !== true) return true
  const ranges = rangeMarks.getRangesAt(first)
  return ranges.size > 0 && others.every(place => shareRange(ranges, rangeMarks.getRangesAt(place)))
}

function isTextInRange({ rangeMarks }: Document, start: TextPlace, direction: Direction, length: number): boolean {
  const ranges = rangeMarks.getRangesAt(start)
  let place: TextPlace | undefined = start
  for (let rest = length; rest > 0;) {
    const next: PlacedElement | undefined = direction < 0 ? elementBefore(place) : elementBehind(place)
    if (next) {
      if (!shareRange(ranges, rangeMarks.getRangesAt(next))) return false
      place = direction < 0 ? next : { run: next.run, position: next.position + 1 }
      rest -= String.fromCodePoint(next.element.codePoint ?? 0).length
      continue
    }
    // Deleting the paragraph mark joins both paragraphs.
    const paragraph: CParagraph | undefined = place.run.paragraph
    const beside = containerOf(paragraph?.parent)?.content[(paragraph?.index ?? 0) + direction]
    const joined: CParagraph | undefined = isParagraph(beside) ? beside : undefined
    const ended = direction < 0 ? joined : paragraph
    const mark = ended && endRunOf(ended)
    if (!joined || !mark || !shareRange(ranges, rangeMarks.getRangesAt({ run: mark, position: 0 }))) return false
    place = placeAt(joined, direction < 0 ? getEndPos(joined) : getStartPos(joined))
    if (!place) return false
    rest--
  }
  return ranges.size > 0
}

function selectionEdge(paragraph: CParagraph, edge: 'start' | 'end'): CParagraphContentPos {
  const [start, end] = selectionEnds(paragraph)
  if (edge === 'start') return start
  // The mark of the last paragraph of a text is never deleted.
  const textEnd = getEndPos(paragraph)
  return !paragraph.next && end.compare(textEnd) > 0 ? textEnd : end
}
