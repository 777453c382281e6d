import { rulesOf, type CRunElement } from '../run/run-element'
import { isPunctuation } from '../run/character-classes'
import { isFieldCharacter } from '../layout/field-state'
import { type Direction, RunElementKind } from '../item-contract'
import type { CParagraph } from '../paragraph/paragraph'
import { runsOf } from '../paragraph/paragraph-content'
import { getPositionLineRange } from '../run/run-cursor'
import type { CParagraphContentPos } from './content-pos'
import { getContentPos, getEndPos, getStartPos, isSelectionEmpty } from './paragraph-selection'
import { getWordEndPos, getWordStartPos, startOfSign } from './position-search'
import {
  areInOneText,
  contentPosOf,
  edgeOfWord,
  elementBefore,
  elementBehind,
  isInNumber,
  placeAt,
  type TextPlace,
} from './text-walk'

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
  const place = placeAt(paragraph, getContentPos(paragraph))
  return place !== undefined && [elementBefore(place), elementBehind(place)].some(next => isText(next?.element))
}

type Letter = CRunElement & { readonly codePoint: number }

function isText(element: CRunElement | undefined): element is Letter {
  return element?.codePoint !== undefined && rulesOf(element).word === 'letter'
}

/** Returns the word that contains or touches the cursor, or undefined if there is none. */
export function getWordRangeAtCursor(paragraph: CParagraph): PositionRange | undefined {
  const position = positionInLine(paragraph)
  const place = placeAt(paragraph, position)
  if (!place) return undefined
  let [before, after] = [elementBefore(place), elementBehind(place)].map(next =>
    next && areInOneText(place.run, next.run) ? startOfSign(next) : undefined,
  )
  if (isText(before) && isText(after) && isPunctuation(before.codePoint) !== isPunctuation(after.codePoint)) {
    // Between a word and a punctuation mark, the word counts.
    if (isPunctuation(before.codePoint)) before = undefined
    else after = undefined
  }
  const end = isText(after) ? getWordEndPos(paragraph, position, { endsBehindWord: true }) : position
  const start = isText(before) ? getWordStartPos(paragraph, position) : position
  if (!start || !end || start.compare(end) >= 0) return undefined
  const word = withoutFieldEdges(paragraph, {
    start: edgeOfNumber(paragraph, start, -1),
    end: edgeOfNumber(paragraph, end, 1),
  })
  return { start: edgeInControl(paragraph, word.start, -1), end: edgeInControl(paragraph, word.end, 1) }
}

/**
 * Returns the position of the cursor. If it is shown at the end of a wrapped line, returns the position after the last
 * word there. The text after the spaces is in the next line.
 */
function positionInLine(paragraph: CParagraph): CParagraphContentPos {
  const { line } = paragraph.cursor
  const position = getContentPos(paragraph)
  let place = placeAt(paragraph, position)
  const next = place && elementBehind(place)
  if (!next || line < 0 || getPositionLineRange(next.run, next.position).line <= line) return position
  for (;;) {
    const before = place && elementBefore(place)
    if (before?.element.kind !== RunElementKind.Space) return (place && contentPosOf(place)) ?? position
    place = before
  }
}

/**
 * Returns a word without the hidden characters at its ends if it is only a part of a field that begins or ends there.
 * Otherwise, the first word of a table of contents would select the whole table.
 */
function withoutFieldEdges(paragraph: CParagraph, word: PositionRange): PositionRange {
  const [first, last] = [besideLetter(paragraph, word.start, -1), besideLetter(paragraph, word.end, 1)]
  if (first.fields === last.fields) return word
  return { start: first.position ?? word.start, end: last.position ?? word.end }
}

/** Returns the place next to the letter at the edge of a word, and the number of fields whose edge is in between. */
function besideLetter(
  paragraph: CParagraph,
  edge: CParagraphContentPos,
  direction: Direction,
): { readonly position: CParagraphContentPos | undefined; readonly fields: number } {
  let place = placeAt(paragraph, edge)
  let fields = 0
  for (;;) {
    const next = place && (direction > 0 ? elementBefore(place) : elementBehind(place))
    if (!next?.element.isHidden) return { position: place && contentPosOf(place), fields }
    if (isFieldCharacter(next.element) && next.element.charKind === (direction > 0 ? 'end' : 'begin')) fields++
    place = direction > 0 ? next : { run: next.run, position: next.position + 1 }
  }
}

/** Returns the edge of a word inside the content control that contains the word, instead of just outside the control. */
function edgeInControl(paragraph: CParagraph, edge: CParagraphContentPos, direction: Direction): CParagraphContentPos {
  const place = placeAt(paragraph, edge)
  const letter = place && (direction > 0 ? elementBefore(place) : elementBehind(place))
  if (!letter || areInOneText(place.run, letter.run)) return edge
  return contentPosOf({ run: letter.run, position: letter.position + (direction > 0 ? 1 : 0) }) ?? edge
}

/** Returns the edge of a word or, if the word is part of a number such as "24,960.50", the edge of the number. */
function edgeOfNumber(
  paragraph: CParagraph,
  wordEdge: CParagraphContentPos,
  direction: Direction,
): CParagraphContentPos {
  const place = placeAt(paragraph, wordEdge)
  const sign = place && (direction > 0 ? elementBehind(place) : elementBefore(place))
  return (sign && isInNumber(sign) && contentPosOf(edgeOfWord(place, direction))) || wordEdge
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
