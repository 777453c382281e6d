import { rulesOf, type CRunElement } from '../run/run-element'
import { RunElementKind } from '../item-contract'
import type { CParagraph } from '../paragraph/paragraph'
import { runsOf } from '../paragraph/paragraph-content'
import { getPositionLineRange } from '../run/run-cursor'
import type { CParagraphContentPos } from './content-pos'
import { getContentPos, getEndPos, getStartPos, isSelectionEmpty } from './paragraph-selection'
import {
  contentPosOf,
  cursorPlace,
  elementBefore,
  elementBehind,
  nextInText,
  placeAt,
  type TextPlace,
} from './text-walk'
import { startOfSign, wordClassOf, wordEdge } from './word-edges'

export interface PositionRange {
  readonly start: CParagraphContentPos
  readonly end: CParagraphContentPos
}

/**
 * Whether there is a character other than a space directly before or after the cursor. With a selection, whether it
 * contains only such characters. The end mark can be selected too.
 */
export function isCursorInWord(paragraph: CParagraph): boolean {
  if (paragraph.applyToAll || !isSelectionEmpty(paragraph)) {
    const selected = [...runsOf(paragraph)].flatMap(run =>
      run.elements.slice(...run.getSelectedRange(paragraph.applyToAll)),
    )
    return selected.every(element => isText(element) || rulesOf(element).word === 'paragraphEnd')
  }
  const place = cursorPlace(paragraph)
  return place !== undefined && [elementBefore(place), elementBehind(place)].some(next => isText(next?.element))
}

function isText(element: CRunElement | undefined): boolean {
  return element?.codePoint !== undefined && rulesOf(element).word === 'letter'
}

/** Returns the word that contains or touches the cursor, or undefined if there is none. */
export function getWordRangeAtCursor(paragraph: CParagraph): PositionRange | undefined {
  const place = placeInLine(paragraph)
  if (!place) return undefined
  const beside = [nextInText(place, -1), nextInText(place, 1)].map(next =>
    next && !next.element.isHidden ? wordClassOf(startOfSign(next)) : undefined,
  )
  // Between a word and a punctuation mark, the word counts.
  const wordClass = (['letter', 'punctuation'] as const).find(found => beside.includes(found))
  if (!wordClass) return undefined
  const [first, last] = [wordEdge(place, -1, wordClass), wordEdge(place, 1, wordClass)]
  // A field belongs to a word if it begins and ends beside it. The first word of a table of contents is only that word.
  const side = first.fields === last.fields ? 'outer' : 'inner'
  const [start, end] = [contentPosOf(first[side]), contentPosOf(last[side])]
  return start && end && { start, end }
}

/**
 * Returns the place of the cursor. If it is shown at the end of a wrapped line, returns the place after the last word
 * there. The text after the spaces is in the next line.
 */
function placeInLine(paragraph: CParagraph): TextPlace | undefined {
  const { line } = paragraph.cursor
  const place = cursorPlace(paragraph)
  const next = place && elementBehind(place)
  if (!next || line < 0 || getPositionLineRange(next.run, next.position).line <= line) return place
  let end = place
  for (let before = elementBefore(end); before?.element.kind === RunElementKind.Space; before = elementBefore(end)) {
    end = before
  }
  return end
}

const sentenceEnds: ReadonlySet<number | undefined> = new Set(Array.from('.!?…', sign => sign.codePointAt(0)))
const eastAsianSentenceEnds: ReadonlySet<number | undefined> = new Set(
  Array.from('。！？', sign => sign.codePointAt(0)),
)

/**
 * Whether a sentence ends at this place, after a full stop or a similar mark. It doesn't end if text follows directly,
 * as in "1.5" or "example.com", except after an East Asian mark.
 */
function isSentenceEnd(place: TextPlace): boolean {
  const before = elementBefore(place)?.element.codePoint
  if (eastAsianSentenceEnds.has(before)) return true
  return sentenceEnds.has(before) && !isText(elementBehind(place)?.element)
}

/** Returns the sentence at the cursor, from its first letter to the end of its last punctuation mark. */
export function getSentenceRangeAtCursor(
  paragraph: CParagraph,
  position = getContentPos(paragraph),
): PositionRange | undefined {
  const cursor = placeAt(paragraph, position)
  if (!cursor) return undefined
  let start: TextPlace = cursor
  while (!isSentenceEnd(start)) {
    const next = elementBefore(start)
    if (!next) break
    start = next
  }
  let end: TextPlace = cursor
  const last = placeAt(paragraph, getEndPos(paragraph))
  for (;;) {
    const next = elementBehind(end)
    if (!next || (next.run === last?.run && next.position >= last.position)) break
    end = { run: next.run, position: next.position + 1 }
    if (isSentenceEnd(end)) break
  }
  for (let next = elementBehind(start); next && !isText(next.element); next = elementBehind(start)) {
    start = { run: next.run, position: next.position + 1 }
  }
  const range = { start: contentPosOf(start) ?? getStartPos(paragraph), end: contentPosOf(end) ?? position }
  return range.start.compare(range.end) < 0 ? range : undefined
}
