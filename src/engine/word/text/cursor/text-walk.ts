import type { Direction, ItemParent, ParagraphItem } from '../item-contract'
import type { CRunElement } from '../run/run-element'
import type { CTextRun } from '../run/text-run'
import type { CParagraph } from '../paragraph/paragraph'
import { isItemParent } from '../paragraph/paragraph-content'
import { CParagraphContentPos, findItem, isParagraphItem, isTextRun } from './content-pos'
import { getContentPos } from './paragraph-selection'

/** A place in a run, before the element with the index `position`. */
export interface TextPlace {
  readonly run: CTextRun
  readonly position: number
}

export interface PlacedElement extends TextPlace {
  readonly element: CRunElement
}

/** Returns the place in a run that a position leads to, or undefined if it doesn't lead to a run. */
export function placeAt(paragraph: CParagraph, position: CParagraphContentPos): TextPlace | undefined {
  let parent: ItemParent = paragraph
  for (let level = 0; ; level++) {
    const item = parent.content[position.get(level)]
    if (!item) return undefined
    if (isTextRun(item)) return { run: item, position: position.get(level + 1) }
    if (!isItemParent(item)) return undefined
    parent = item
  }
}

/** Returns the place of the cursor in a paragraph, or undefined if it is in no run. */
export function cursorPlace(paragraph: CParagraph): TextPlace | undefined {
  return placeAt(paragraph, getContentPos(paragraph))
}

/**
 * Returns the place for text that is typed at the cursor. Between two runs, it is the end of the first one, whose
 * formatting the text takes. But if the cursor is in an empty run, the text goes there, because the run may have been
 * created for it.
 */
export function typingPlace(paragraph: CParagraph): TextPlace | undefined {
  const place = cursorPlace(paragraph)
  if (!place || place.position > 0 || place.run.isEmpty()) return place
  const siblings = place.run.parent?.content ?? []
  const left = siblings[siblings.indexOf(place.run) - 1]
  return left && isTextRun(left) ? { run: left, position: left.elements.length } : place
}

export function contentPosOf({ run, position }: TextPlace): CParagraphContentPos | undefined {
  const path = findItem(run)
  path?.append(position)
  return path
}

/** Returns the next element after a place, also from the next run. Undefined at the end of the paragraph. */
export function elementBehind({ run, position }: TextPlace): PlacedElement | undefined {
  let next: CTextRun | undefined = run
  for (let index = position; next; index = 0) {
    const element = next.elements[index]
    if (element) return { run: next, position: index, element }
    next = neighbourRun(next, 1)
  }
  return undefined
}

/** Returns the last element before a place, also from the previous run. Undefined at the start of the paragraph. */
export function elementBefore({ run, position }: TextPlace): PlacedElement | undefined {
  let next: CTextRun | undefined = run
  for (let index = position - 1; next; index = next ? next.elements.length - 1 : 0) {
    const element = next.elements[index]
    if (element) return { run: next, position: index, element }
    next = neighbourRun(next, -1)
  }
  return undefined
}

/** Returns the next run in this direction, also from another container. Undefined at the edge of the paragraph. */
export function neighbourRun(item: ParagraphItem, direction: Direction): CTextRun | undefined {
  const { parent } = item
  if (!parent) return undefined
  let index = parent.content.indexOf(item) + direction
  for (let next = parent.content[index]; next; next = parent.content[(index += direction)]) {
    const run = outermostRun(next, direction)
    if (run) return run
  }
  return isParagraphItem(parent) ? neighbourRun(parent, direction) : undefined
}

/** Returns the first run in an item, seen in this direction. */
function outermostRun(item: ParagraphItem, direction: Direction): CTextRun | undefined {
  if (isTextRun(item)) return item
  if (!isItemParent(item)) return undefined
  const items = direction > 0 ? item.content : item.content.toReversed()
  for (const inner of items) {
    const run = outermostRun(inner, direction)
    if (run) return run
  }
  return undefined
}

/**
 * Whether a word can continue from a run to its neighbour. Words end at the edges of a content control and of a slot in
 * an equation: "1" over "2" is not "12".
 */
export function areInOneText(run: CTextRun, neighbour: CTextRun): boolean {
  const textOf = ({ math, parent }: CTextRun): unknown => (math ? parent : parent?.typingRules)
  return textOf(run) === textOf(neighbour)
}

/**
 * Returns the next element in this direction that can belong to the same word. Undefined if the text ends before it,
 * also at an empty control or slot.
 */
export function nextInText(place: TextPlace, direction: Direction): PlacedElement | undefined {
  const next = direction > 0 ? elementBehind(place) : elementBefore(place)
  let { run } = place
  while (next && run !== next.run) {
    const neighbour = neighbourRun(run, direction)
    if (!neighbour || !areInOneText(run, neighbour)) return undefined
    run = neighbour
  }
  return next
}
