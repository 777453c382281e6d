import { insertAtPlace } from '../text/containers/item-rows'
import { correctContent } from '../text/paragraph/content-correction'
import { CParagraphNearPos, isTextRun } from '../text/cursor/content-pos'
import { getContentPos } from '../text/cursor/paragraph-selection'
import { placeAt, type TextPlace } from '../text/cursor/text-walk'
import type { CTextRun } from '../text/run/text-run'
import { getCurrentParagraph } from '../blocks/container-cursor'
import type { Document } from './document'
import { currentText } from './position-types'
import { CRangeMark } from './range-marks'

/** A range mark with its place at the start of an action, beside the text that belongs to the range. */
interface HeldMark {
  readonly mark: CRangeMark
  readonly place: CParagraphNearPos | undefined
}

export type HeldRanges = ReadonlyMap<string, readonly HeldMark[]>

/** Saves the places of all range marks while an action changes the text. Returns undefined if there are none. */
export function holdRangeMarks({ rangeMarks }: Document): HeldRanges | undefined {
  if (rangeMarks.all.size === 0) return undefined
  const ranges = new Map<string, readonly HeldMark[]>()
  for (const [id, { start, end }] of rangeMarks.all) {
    const marks = [start, end].filter(mark => mark !== undefined)
    ranges.set(
      id,
      marks.map(mark => ({ mark, place: holdPlace(mark) })),
    )
  }
  return ranges
}

/** Saves the place of a mark: before the first text of its range, or after the last one. */
function holdPlace(mark: CRangeMark): CParagraphNearPos | undefined {
  const items = mark.parent?.content ?? []
  const index = items.indexOf(mark)
  const run = mark.isStart ? items.slice(index).find(isTextRun) : items.slice(0, index).findLast(isTextRun)
  return run && new CParagraphNearPos(run, mark.isStart ? 0 : run.elements.length, { isEnd: !mark.isStart })
}

/**
 * Restores range marks that were deleted with their text. If both marks of a range were deleted, they are only restored
 * while editing is limited to such ranges.
 */
export function restoreRangeMarks(document: Document, ranges: HeldRanges): void {
  const isRestricted = document.editor?.isLimitedToRanges === true
  for (const [id, marks] of ranges) {
    const { start, end } = document.rangeMarks.all.get(id) ?? {}
    const gone = marks.filter(({ mark }) => !(mark.isStart ? start : end))
    if (gone.length < marks.length || isRestricted) for (const { mark, place } of gone) putBack(document, mark, place)
    for (const { place } of marks) place?.release()
  }
}

function putBack(document: Document, mark: CRangeMark, nearPosition: CParagraphNearPos | undefined): void {
  const run = nearPosition?.run
  const stands = run?.paragraph && document.getAllParagraphs().includes(run.paragraph)
  const place: TextPlace | undefined = run && stands ? { run, position: nearPosition.position } : cursorPlace(document)
  const paragraph = place?.run.paragraph
  if (!place || !paragraph) return
  // A mark in a deleted table remains there for undo, so a new one is inserted.
  const { rangeId, isStart, permission } = mark
  insertAtPlace(place, [mark.parent ? new CRangeMark(rangeId, isStart, permission) : mark])
  correctContent(paragraph)
}

function cursorPlace(document: Document): { readonly run: CTextRun; readonly position: number } | undefined {
  const paragraph = getCurrentParagraph(currentText(document))
  return paragraph && placeAt(paragraph, getContentPos(paragraph))
}
