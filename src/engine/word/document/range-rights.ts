import { LockCheckKind } from '../../common/base/co-editing/object-lock'
import type { CBlockContainer } from '../blocks/block-container'
import { cursorPlaceIn, getCurrentParagraph } from '../blocks/container-cursor'
import { isSelectionUse } from '../blocks/container-selection'
import { getTableAtCursor } from '../blocks/property-queries'
import { targetCells, targetsWholeCells } from '../tables/selected-cells'
import { Table } from '../tables/table'
import type { CDocTableCell } from '../tables/table-cell'
import type { Direction } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraphContentPos } from '../text/cursor/content-pos'
import { selectionEnds } from '../text/cursor/cursor-moves'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { endRunOf, runsOf } from '../text/paragraph/paragraph-content'
import { getEndPos, getStartPos } from '../text/cursor/paragraph-selection'
import {
  elementBefore,
  elementBehind,
  neighbourRun,
  placeAt,
  type PlacedElement,
  type TextPlace,
} from '../text/cursor/text-walk'
import type { Document } from './document'
import { currentText } from './position-types'
import { shareRange } from './range-marks'
import { elementsOf } from './review/change-search'
import { selectedTexts } from './selected-texts'

/** Whether all text in table cells is in ranges that the user can edit. */
export function areCellsInRangeMarks(document: Document, cells: readonly CDocTableCell[]): boolean {
  return cells.every(cell => rangesInCells(document, [cell]).size > 0)
}

/** Returns the ids of the editable ranges in table cells, or none if the cells contain any text outside of them. */
function rangesInCells({ rangeMarks }: Document, cells: readonly CDocTableCell[]): ReadonlySet<string> {
  const found = new Set<string>()
  const elements = cells.flatMap(({ content }) => [...elementsOf(content.content, 1)])
  for (const paragraph of elements.filter(isParagraph)) {
    const runs = [...runsOf(paragraph)]
    const filled = runs.filter(run => !run.isEmpty() && !run.holdsEndMark())
    const ranges = (filled.length > 0 ? filled : runs).map(run => rangeMarks.getRangesAt({ run, position: 0 }))
    const open = ranges.filter(({ size }) => size > 0)
    if (open.length < Math.max(filled.length, 1)) return new Set()
    for (const id of open.flatMap(ids => [...ids])) found.add(id)
  }
  return found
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
  const place = isSelectionUse(text) ? undefined : cursorPlaceIn(text)
  if (place && kind === LockCheckKind.CheckRemove) return isTextInRange(document, place, -1, 1)
  if (place && kind === LockCheckKind.CheckDelete) return isTextInRange(document, place, 1, 1)
  return rangesAround(document, text).size > 0
}

/** Returns the ids of the editable ranges that contain the cursor or a selected text. */
export function rangesOfSelection(document: Document): ReadonlySet<string> {
  return new Set(selectedTexts(document).flatMap(text => [...rangesAround(document, text)]))
}

function rangesAround(document: Document, text: CBlockContainer): ReadonlySet<string> {
  const { rangeMarks } = document
  if (!isSelectionUse(text)) {
    const place = cursorPlaceIn(text)
    return place ? rangeMarks.getRangesAt(place) : new Set()
  }
  const table = getTableAtCursor(text)
  if (table instanceof Table && targetsWholeCells(table)) return rangesInCells(document, targetCells(table))
  const first = getCurrentParagraph(text, { inSelection: 'first' })
  const last = getCurrentParagraph(text, { inSelection: 'last' })
  const start = first && runPlaceAt(first, selectionEdge(first, 'start'))
  const end = last && runPlaceAt(last, selectionEdge(last, 'end'))
  if (!start || !end) return new Set()
  // Only the selected text has to be in the range. The places at its ends can be outside the marks.
  const [begin, behind] = [elementBehind(start) ?? start, elementBefore(end) ?? end]
  const ranges = rangeMarks.getRangesAt(behind)
  return new Set([...rangeMarks.getRangesAt(begin)].filter(id => ranges.has(id)))
}

/** Returns the place in a run at a position, or the start of the next run if a mark is there. */
function runPlaceAt(paragraph: CParagraph, position: CParagraphContentPos): TextPlace | undefined {
  const place = placeAt(paragraph, position)
  if (place) return place
  const item = paragraph.content[position.get(0)]
  const run = item && neighbourRun(item, 1)
  return run && { run, position: 0 }
}

/**
 * Whether the text beside the cursor is in the same editable range. The lengths are in UTF-16 units, because keyboards
 * can replace more than one character.
 */
export function isTextAroundInRangeMarks(document: Document, before: number, after: number): boolean {
  const place = cursorPlaceIn(currentText(document))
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
