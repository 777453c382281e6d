import type { CursorMove } from '../block-element'
import { isFieldCharacter, updateFieldStack } from '../layout/field-state'
import type { CParagraphFieldStackEntry } from '../layout/layout-records'
import { parentsOf } from '../containers/item-rows'
import { RunElementKind, type Direction, type ItemParent } from '../item-contract'
import { rulesOf, type CRunElement } from '../run/run-element'
import type { CTextRun } from '../run/text-run'
import type { CParagraph } from '../paragraph/paragraph'
import { runsOf } from '../paragraph/paragraph-content'
import { CParagraphContentPos, findItem, isParagraphItem } from './content-pos'
import { placeWithItem } from './laid-items'
import {
  contentPosOf,
  elementBefore,
  elementBehind,
  neighbourRun,
  placeAt,
  type PlacedElement,
  type TextPlace,
} from './text-walk'
import { isInSign, startOfSign, wordClassOf } from './word-edges'

/** A search that moves through the text of a paragraph from place to place. */
class PositionSearch {
  place: TextPlace
  private readonly direction: Direction
  private readonly fields: CParagraphFieldStackEntry[]

  constructor(paragraph: CParagraph, place: TextPlace, direction: Direction) {
    this.place = place
    this.direction = direction
    this.fields = fieldsAround(paragraph, place)
  }

  /** Returns the next element in the direction of the search, also from the next run, without moving. */
  peek(): PlacedElement | undefined {
    return this.direction > 0 ? elementBehind(this.place) : elementBefore(this.place)
  }

  pass(): CRunElement | undefined {
    const next = this.peek()
    if (!next) return undefined
    const { run, position, element } = next
    this.place = { run, position: this.direction > 0 ? position + 1 : position }
    if (isFieldCharacter(element)) updateFieldStack(this.fields, this.direction, element)
    return element
  }

  /**
   * Whether the place is in a placeholder or in a hidden part of a field. Instructions next to the place are checked
   * too: in a backward search, a field without a result begins with its instruction.
   */
  get isHidden(): boolean {
    return (
      isInPlaceholder(this.place) ||
      this.fields.some(({ field, isInInstruction }) => isInInstruction || field.hidesResult) ||
      [elementBefore(this.place), elementBehind(this.place)].some(
        next => next?.element.kind === RunElementKind.InstructionText,
      )
    )
  }

  /**
   * Returns undefined unless a container whose edges stop the cursor (`isCursorStop`) begins or ends directly ahead. If
   * one ends, `left` is the first place after it in the direction of the search. If one begins, `isEntered` is true,
   * and a search for the edge of a word ends here.
   */
  stopAhead(): { readonly left: TextPlace | undefined; readonly isEntered: boolean } | undefined {
    const { run, position } = this.place
    const isAtEdge = this.direction > 0 ? position >= run.elements.length : position <= 0
    let next = isAtEdge ? neighbourRun(run, this.direction) : undefined
    const here = stopsAround(run)
    for (; next; next = next.isEmpty() ? neighbourRun(next, this.direction) : undefined) {
      const there = stopsAround(next)
      if (here.some(stop => !there.includes(stop))) {
        return { left: { run: next, position: this.direction > 0 ? 0 : next.elements.length }, isEntered: false }
      }
      if (there.some(stop => !here.includes(stop))) return { left: undefined, isEntered: true }
    }
    return undefined
  }
}

/**
 * Whether the place is inside a placeholder text, after its first letter. The cursor is only allowed before that
 * letter.
 */
function isInPlaceholder(place: TextPlace): boolean {
  const rules = place.run.parent?.typingRules
  if (!rules?.isPlaceholder()) return false
  return elementBefore(place)?.run.parent?.typingRules === rules
}

function stopsAround(run: CTextRun): readonly ItemParent[] {
  return parentsOf(run).filter(parent => isParagraphItem(parent) && parent.isCursorStop)
}

function fieldsAround(paragraph: CParagraph, { run: end, position }: TextPlace): CParagraphFieldStackEntry[] {
  const { layoutMemory: memory } = paragraph
  const stack = [...(memory?.startInfo.fields ?? [])]
  if (memory?.hasFields === false) return stack
  for (const run of runsOf(paragraph)) {
    const last = run === end ? position : run.elements.length
    for (let i = 0; i < last; i++) {
      const element = run.elements[i]!
      if (isFieldCharacter(element)) updateFieldStack(stack, 1, element)
    }
    if (run === end) break
  }
  return stack
}

/** Returns the next place for the cursor in reading order. A selection can also end after the end mark. */
export function getRightPos(
  paragraph: CParagraph,
  position: CParagraphContentPos,
  move?: CursorMove,
): CParagraphContentPos | undefined {
  return nextPos(paragraph, position, 1, move)
}

/** Returns the previous place for the cursor in reading order. */
export function getLeftPos(paragraph: CParagraph, position: CParagraphContentPos): CParagraphContentPos | undefined {
  return nextPos(paragraph, position, -1)
}

function nextPos(
  paragraph: CParagraph,
  position: CParagraphContentPos,
  direction: Direction,
  { extend = false }: CursorMove = {},
): CParagraphContentPos | undefined {
  const start = placeAt(paragraph, position)
  if (!start) return undefined
  const inner = placeWithItem(start, direction)
  if (inner) return contentPosOf(inner)
  const search = new PositionSearch(paragraph, start, direction)
  for (;;) {
    const stop = search.stopAhead()
    if (stop?.left) return contentPosOf(stop.left)
    const element = search.pass()
    if (!element) return undefined
    const { word } = rulesOf(element)
    if (word === 'paragraphEnd' && !extend && direction > 0) return undefined
    if (search.isHidden || (word === 'drawing' && !element.isInline)) continue
    if (!isInSign(search.place)) return contentPosOf(search.place)
  }
}

/**
 * Returns the position or, if it is between a letter and its accents, the end of that character in the given direction.
 */
export function skipCombiningMarks(
  paragraph: CParagraph,
  position: CParagraphContentPos,
  direction: Direction,
): CParagraphContentPos {
  let place = placeAt(paragraph, position)
  if (!place || !isInSign(place)) return position
  while (place && isInSign(place)) {
    const next: TextPlace | undefined = direction > 0 ? elementBehind(place) : elementBefore(place)
    place = next && { run: next.run, position: direction > 0 ? next.position + 1 : next.position }
  }
  return (place && contentPosOf(place)) ?? position
}

// Words

/** Returns the start of the word before the position. Punctuation between letters counts as a word of its own. */
export function getWordStartPos(
  paragraph: CParagraph,
  position: CParagraphContentPos,
): CParagraphContentPos | undefined {
  const start = placeAt(paragraph, position)
  if (!start) return undefined
  const inner = placeWithItem(start, -1, true)
  if (inner) return contentPosOf(inner)
  const search = new PositionSearch(paragraph, start, -1)
  const end = passWhile(search, element => wordClassOf(element) === 'separator') ?? passWord(search)
  return isSamePlace(end ?? search.place, start) ? undefined : contentPosOf(end ?? search.place)
}

/** Returns the end of the word after the position. A selection can end after the end mark if no word follows. */
export function getWordEndPos(
  paragraph: CParagraph,
  position: CParagraphContentPos,
  { extend = false }: CursorMove = {},
): CParagraphContentPos | undefined {
  const start = placeAt(paragraph, position)
  if (!start) return undefined
  const inner = placeWithItem(start, 1, true)
  if (inner) return contentPosOf(inner)
  const search = new PositionSearch(paragraph, start, 1)
  const end = passWhile(search, element => wordClassOf(element) === 'separator') ?? passWord(search)
  const place = end ?? search.place
  if (!isSamePlace(place, start)) return contentPosOf(place)
  const next = search.peek()?.element
  return extend && next && rulesOf(next).word === 'paragraphEnd'
    ? getRightPos(paragraph, position, { extend })
    : undefined
}

/**
 * Passes elements as long as they are hidden or accepted by `isPassed`, which gets the first element of each character.
 * Returns a place if the search ends at the edge of a container that stops the cursor.
 */
function passWhile(search: PositionSearch, isPassed: (element: CRunElement) => boolean): TextPlace | undefined {
  const start = search.place
  for (;;) {
    const stop = search.stopAhead()
    if (stop?.left) return stop.left
    if (stop?.isEntered && !isSamePlace(search.place, start)) return search.place
    const next = search.peek()
    if (!next || rulesOf(next.element).word === 'paragraphEnd') return undefined
    const { place } = search
    if (isFieldCharacter(next.element) || search.isHidden || isPassed(startOfSign(next))) search.pass()
    else return undefined
    if (isSamePlace(place, search.place)) return undefined
  }
}

/** Passes one word, or a single element such as an inline drawing. Passes nothing before a space or the end mark. */
function passWord(search: PositionSearch): TextPlace | undefined {
  const next = search.peek()
  const first = next && wordClassOf(startOfSign(next))
  if (!next || first === 'separator' || rulesOf(next.element).word === 'paragraphEnd') return undefined
  if (first !== 'boundary') return passWhile(search, element => wordClassOf(element) === first)
  search.pass()
  return undefined
}

function isSamePlace(a: TextPlace, b: TextPlace): boolean {
  return a.run === b.run && a.position === b.position
}

// Elements

/** Returns the position of an element, or undefined if the paragraph doesn't contain it. */
export function getElementPos(paragraph: CParagraph, element: CRunElement): CParagraphContentPos | undefined {
  for (const run of runsOf(paragraph)) {
    const index = run.elements.indexOf(element)
    if (index < 0) continue
    const path = findItem(run)
    path?.append(index)
    return path
  }
  return undefined
}

/**
 * Returns the position if it passes the test, otherwise the nearest one after it that does, or else the nearest one
 * before it. If there is none, the position itself is returned.
 */
export function findNearestPos(
  paragraph: CParagraph,
  position: CParagraphContentPos,
  isWanted: (place: TextPlace) => boolean,
): CParagraphContentPos {
  const start = placeAt(paragraph, position)
  if (!start || isWanted(start)) return position
  for (const direction of [1, -1] as const) {
    let next = direction > 0 ? elementBehind(start) : elementBefore(start)
    while (next) {
      const place = { run: next.run, position: direction > 0 ? next.position + 1 : next.position }
      if (isWanted(place)) return contentPosOf(place) ?? position
      next = direction > 0 ? elementBehind(place) : elementBefore(place)
    }
  }
  return position
}
