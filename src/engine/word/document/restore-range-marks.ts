import type { CBlockContainer } from '../blocks/block-container'
import { cursorPlaceIn } from '../blocks/container-cursor'
import { paragraphsOf } from '../blocks/container-selection'
import { insertAtPlace, insertItems, removeItem } from '../text/containers/item-rows'
import { correctContent } from '../text/paragraph/content-correction'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { CParagraphNearPos, isTextRun } from '../text/cursor/content-pos'
import type { TextPlace } from '../text/cursor/text-walk'
import type { Document } from './document'
import { outermostText } from './document-texts'
import { currentText } from './position-types'
import { CRangeMark } from './range-marks'
import { rangesOfSelection } from './range-rights'

/** A range mark at the start of an action. */
interface HeldMark {
  readonly mark: CRangeMark
  /** Place beside the mark, outside of the range. */
  readonly place: CParagraphNearPos | undefined
  readonly border: RangeBorder | undefined
}

/**
 * The border between an edited range and a protected paragraph. Everything that is added between the two borders of a
 * range belongs to it.
 */
interface RangeBorder {
  readonly text: CBlockContainer
  /** The protected paragraph, or undefined at the edge of the text. */
  readonly outer: CParagraph | undefined
}

export type HeldRanges = ReadonlyMap<string, readonly HeldMark[]>

/** Saves the places of all range marks while an action changes the text. Returns undefined if there are none. */
export function holdRangeMarks(document: Document): HeldRanges | undefined {
  const { all } = document.rangeMarks
  if (all.size === 0) return undefined
  const edited = document.editor?.isLimitedToRanges === true ? rangesOfSelection(document) : new Set<string>()
  const ranges = new Map<string, readonly HeldMark[]>()
  for (const [id, { start, end }] of all) {
    // The end comes first, because both marks can have the same place later.
    const marks = [end, start].filter(mark => mark !== undefined)
    ranges.set(
      id,
      marks.map(mark => ({
        mark,
        place: holdPlace(mark),
        border: edited.has(id) ? borderAt(document, mark) : undefined,
      })),
    )
  }
  return ranges
}

function holdPlace(mark: CRangeMark): CParagraphNearPos | undefined {
  const items = mark.parent?.content ?? []
  const index = items.indexOf(mark)
  const before = items.slice(0, index).findLast(isTextRun)
  const behind = items.slice(index).find(isTextRun)
  const run = mark.isStart ? (before ?? behind) : (behind ?? before)
  return run && new CParagraphNearPos(run, run === before ? run.elements.length : 0, { isEnd: mark.isStart })
}

/** Returns the border at which the mark stands, or undefined if it is inside a paragraph. */
function borderAt(document: Document, mark: CRangeMark): RangeBorder | undefined {
  const { paragraph } = mark
  const text = outermostText(containerOf(paragraph?.parent))
  if (!paragraph || !text || !isAtParagraphEdge(mark)) return undefined
  const paragraphs = paragraphsIn(document, text)
  return { text, outer: paragraphs[paragraphs.indexOf(paragraph) + (mark.isStart ? -1 : 1)] }
}

function isAtParagraphEdge(mark: CRangeMark): boolean {
  const { content = [] } = mark.paragraph ?? {}
  const index = content.indexOf(mark)
  const outside = mark.isStart ? content.slice(0, index) : content.slice(index + 1)
  return index >= 0 && outside.every(item => item.isEmpty({ endMark: true }))
}

function paragraphsIn(document: Document, text: CBlockContainer): readonly CParagraph[] {
  return text === document ? document.paragraphs : paragraphsOf(text)
}

/**
 * Restores range marks that were deleted with their text. If both marks of a range were deleted, they are only restored
 * while editing is limited to such ranges. Marks of an edited range also move to its borders, around added paragraphs.
 */
export function restoreRangeMarks(document: Document, ranges: HeldRanges): void {
  const isRestricted = document.editor?.isLimitedToRanges === true
  for (const [id, marks] of ranges) {
    const { start, end } = document.rangeMarks.all.get(id) ?? {}
    const gone = marks.filter(({ mark }) => !(mark.isStart ? start : end))
    const isPartLeft = gone.length < marks.length
    const edges = innerEdges(document, marks)
    marks.forEach((held, i) => {
      const edge = edges[i]
      const isGone = gone.includes(held)
      if (edge) putAtEdge(edge, held.mark, isGone)
      else if (isGone && (isPartLeft || isRestricted)) {
        const place =
          standingPlace(document, held.place) ?? (isPartLeft ? cursorPlaceIn(currentText(document)) : undefined)
        if (place) putAtPlace(place, held.mark)
      }
      held.place?.release()
    })
  }
}

/**
 * Returns the paragraph inside each border of a range. Returns none if the range was removed as a whole, or if one of
 * the paragraphs beside it was removed.
 */
function innerEdges(document: Document, marks: readonly HeldMark[]): readonly (CParagraph | undefined)[] {
  const edges = marks.map(({ mark, border }) => border && innerEdge(document, border, mark.isStart))
  const isRemoved = marks.some(
    ({ border }, i) => border && (!edges[i] || (border.outer && edges.includes(border.outer))),
  )
  return isRemoved ? [] : edges
}

function innerEdge(document: Document, { text, outer }: RangeBorder, isStart: boolean): CParagraph | undefined {
  const paragraphs = paragraphsIn(document, text)
  if (!outer) return paragraphs.at(isStart ? 0 : -1)
  const index = paragraphs.indexOf(outer)
  return index < 0 ? undefined : paragraphs[index + (isStart ? 1 : -1)]
}

/** Puts a mark at the start or end of a paragraph, unless it is there already. */
function putAtEdge(paragraph: CParagraph, mark: CRangeMark, isGone: boolean): void {
  if (!isGone) {
    if (mark.paragraph === paragraph && isAtParagraphEdge(mark)) return
    removeItem(mark)
  }
  insertItems(paragraph, mark.isStart ? 0 : paragraph.content.length - 1, [freeMark(mark)])
  correctContent(paragraph)
}

function putAtPlace(place: TextPlace, mark: CRangeMark): void {
  insertAtPlace(place, [freeMark(mark)])
  if (place.run.paragraph) correctContent(place.run.paragraph)
}

/** Returns the mark, or a new one if it has to remain in a deleted table for undo. */
function freeMark(mark: CRangeMark): CRangeMark {
  return mark.parent ? new CRangeMark(mark.rangeId, mark.isStart, mark.permission) : mark
}

/** Returns the held place if its paragraph is still in the document. */
function standingPlace(document: Document, held: CParagraphNearPos | undefined): TextPlace | undefined {
  const { run, paragraph, position = 0 } = held ?? {}
  return run && paragraph && document.getAllParagraphs().includes(paragraph) ? { run, position } : undefined
}
