/*
 * Converts between paragraphs and a short notation, so that tests can write a text with its cursor
 * and selection as one string. Reading first builds the runs and links while remembering where the
 * signs stood, then fills the paragraph, and sets the selection and cursor last. Writing goes the
 * other way, from the current positions to signs between the elements.
 */
import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import { CHyperlinkContainer } from '../containers/hyperlink-container'
import { RunElementKind, type ParagraphContainer, type ParagraphItem } from '../item-contract'
import { addText } from '../run/run-content'
import type { CRunElement } from '../run/run-element'
import { CTextRun } from '../run/text-run'
import { isTextRun } from '../cursor/content-pos'
import { getContentPos, setSelectionContentPos } from '../cursor/paragraph-selection'
import { contentPosOf, cursorPlace, placeAt, type TextPlace } from '../cursor/text-walk'
import { setContentPos } from './content-correction'
import { CParagraph } from './paragraph'
import { endRunOf } from './paragraph-content'

/**
 * Creates a paragraph for tests from its text, such as "one |[two]/ three {four}". Some characters have a meaning:
 * - "|" is the cursor.
 * - "[" and "]" enclose the selection. It was made backwards if the cursor is before it.
 * - "/" is the border between two runs.
 * - "¶" is the paragraph's end mark, if it is selected.
 * - "{" and "}" enclose a hyperlink, which has runs on both sides.
 */
export function textParagraph(
  notation: string,
  { parent, isInDocument = true }: { readonly parent?: ParagraphContainer; readonly isInDocument?: boolean } = {},
): CParagraph {
  // Building the paragraph must not create changes that a test could undo. With the history off,
  // the new paragraph doesn't lock itself either.
  return runWithoutHistory(() => {
    const paragraph = new CParagraph(parent, { isInDocument })
    const marks = new Map<string, TextPlace>()
    const items: ParagraphItem[] = []
    let container: ParagraphItem[] = items
    let run: CTextRun | undefined
    const beginRun = (): CTextRun => {
      const begun = new CTextRun(paragraph)
      container.push(begun)
      return begun
    }
    run = beginRun()
    for (const sign of notation) {
      if ('|[]'.includes(sign)) {
        // A sign takes no room in the text. In "one |[two]", both the cursor and the start are at
        // position 4 and the end is at position 7 of the same run.
        marks.set(sign, { run, position: run.elements.length })
      } else if (sign === '/') {
        run = beginRun()
      } else if (sign === '{') {
        container = []
        run = beginRun()
      } else if (sign === '}') {
        // The run before the link already exists and the next one begins here, so the link has
        // runs on both sides even if it is the whole text.
        items.push(new CHyperlinkContainer().fill(container))
        container = items
        run = beginRun()
      } else if (sign === '¶') {
        // The constructor has already made the end run, so nothing is added. A "]" that follows
        // gets position 1, behind the mark.
        run = endRunOf(paragraph) ?? run
      } else {
        addText(run, sign)
      }
    }
    paragraph.fill(items)
    for (const item of items) item.moveCursorToStart()
    // Only now do the runs have their places in the paragraph, from which the content positions
    // are derived.
    placeMarks(paragraph, marks)
    return paragraph
  })
}

function placeMarks(paragraph: CParagraph, marks: ReadonlyMap<string, TextPlace>): void {
  const positionOf = (mark: string) => {
    const place = marks.get(mark)
    return place && contentPosOf(place)
  }
  const [first, last, cursor] = ['[', ']', '|'].map(positionOf)
  if (first && last) {
    // "|[two]" is backwards and "[two]|" is not. An empty selection with the cursor at the same
    // place counts as forwards.
    const isBackwards = cursor !== undefined && cursor.compare(first) <= 0 && cursor.compare(last) < 0
    if (isBackwards) setSelectionContentPos(paragraph, last, first)
    else setSelectionContentPos(paragraph, first, last)
  }
  // Without "|", the cursor goes to the end of the selection.
  const place = cursor ?? last
  if (place) setContentPos(paragraph, place, { isExact: true })
}

/**
 * Returns the paragraph in the notation of `textParagraph`, on request with the borders of runs. Other elements are
 * written as their kind: "<6>".
 */
export function describe(paragraph: CParagraph, { withRuns = false } = {}): string {
  const { selection } = paragraph
  const [start, end] = [getContentPos(paragraph, 'selectionStart'), getContentPos(paragraph, 'selectionEnd')]
  const isBackwards = start.compare(end) > 0
  // The order matters for signs at the same place: the cursor is written behind "]" and in front
  // of "[", which shows the direction of the selection.
  const marks = [
    ...(selection.isUsed ? [{ sign: ']', place: placeAt(paragraph, isBackwards ? start : end) }] : []),
    { sign: '|', place: cursorPlace(paragraph) },
    ...(selection.isUsed ? [{ sign: '[', place: placeAt(paragraph, isBackwards ? end : start) }] : []),
  ]
  const marksAt = (run: CTextRun, position: number): string =>
    marks
      .map(({ sign, place }) => (place?.run === run && place.position === position ? sign : ''))
      .join('')
      // This is an empty selection.
      .replace(']|[', '[]|')

  const describeRun = (run: CTextRun): string =>
    run.elements.map((element, i) => marksAt(run, i) + describeElement(element)).join('') +
    marksAt(run, run.elements.length)
  const describeItems = (items: readonly ParagraphItem[]): string =>
    items
      .map((item, i) => {
        if (item instanceof CHyperlinkContainer) return `{${describeItems(item.content)}}`
        if (!isTextRun(item)) return `<${item.itemKind}>`
        const before = items[i - 1]
        return (withRuns && before && isTextRun(before) ? '/' : '') + describeRun(item)
      })
      .join('')
  // The end mark is left out unless a sign follows it, as in "[one¶]".
  return describeItems(paragraph.content).replace(/\/?¶$/, '')
}

function describeElement({ codePoint, kind }: CRunElement): string {
  if (codePoint !== undefined) return String.fromCodePoint(codePoint)
  switch (kind) {
    case RunElementKind.Tab:
      return '\t'
    case RunElementKind.Break:
      return '\n'
    case RunElementKind.ParagraphEnd:
      return '¶'
    default:
      return `<${kind}>`
  }
}
