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

/** Where a mark stood when an action began: beside the text that it belongs to. */
interface HeldMark {
  readonly mark: CRangeMark
  readonly place: CParagraphNearPos | undefined
}

export type HeldRanges = ReadonlyMap<string, readonly HeldMark[]>

/** Keeps the places of all range marks while an action changes the text. Undefined when there are none. */
export function holdRangeMarks({ rangeMarks }: Document): HeldRanges | undefined {
  if (rangeMarks.all.size === 0) return undefined
  const held = new Map<string, readonly HeldMark[]>()
  for (const [id, { start, end }] of rangeMarks.all) {
    const marks = [start, end].filter(mark => mark !== undefined)
    held.set(
      id,
      marks.map(mark => ({ mark, place: holdPlace(mark) })),
    )
  }
  return held
}

/** The range begins with the text behind its first mark, and ends with that before its last one. */
function holdPlace(mark: CRangeMark): CParagraphNearPos | undefined {
  const items = mark.parent?.content ?? []
  const index = items.indexOf(mark)
  const run = mark.isStart ? items.slice(index).find(isTextRun) : items.slice(0, index).findLast(isTextRun)
  return run && new CParagraphNearPos(run, mark.isStart ? 0 : run.elements.length, { isEnd: !mark.isStart })
}

/**
 * A range that may be edited outlives its text: a mark that went with it comes back where it stood. Both at once only do while
 * the document is restricted to such ranges; elsewhere the range goes.
 */
export function restoreRangeMarks(document: Document, held: HeldRanges): void {
  const isRestricted = document.editor?.isLimitedToRanges === true
  for (const [id, marks] of held) {
    const { start, end } = document.rangeMarks.all.get(id) ?? {}
    const gone = marks.filter(({ mark }) => !(mark.isStart ? start : end))
    if (gone.length < marks.length || isRestricted) for (const { mark, place } of gone) putBack(document, mark, place)
    for (const { place } of marks) place?.release()
  }
}

function putBack(document: Document, mark: CRangeMark, held: CParagraphNearPos | undefined): void {
  const run = held?.run
  const stands = run?.paragraph && document.getAllParagraphs().includes(run.paragraph)
  const place: TextPlace | undefined = run && stands ? { run, position: held.position } : cursorPlace(document)
  const paragraph = place?.run.paragraph
  if (!place || !paragraph) return
  // In a table that has gone, the mark stays where it is: undo brings back both.
  const { rangeId, isStart, permission } = mark
  insertAtPlace(place, [mark.parent ? new CRangeMark(rangeId, isStart, permission) : mark])
  correctContent(paragraph)
}

function cursorPlace(document: Document): { readonly run: CTextRun; readonly position: number } | undefined {
  const paragraph = getCurrentParagraph(currentText(document))
  return paragraph && placeAt(paragraph, getContentPos(paragraph))
}
