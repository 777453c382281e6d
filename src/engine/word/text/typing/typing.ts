import { LockCheckKind } from '../../../common/base/co-editing/object-lock'
import { parentsOf } from '../containers/item-rows'
import { leaveFieldForInput } from '../fields/field-edges'
import { emptiedFieldAt, isPassedOver, restOfFields } from '../fields/field-removal'
import { RunElementKind, type ParagraphItem } from '../item-contract'
import { withoutEmptiedComments } from '../marks/comment-range'
import { removeBetweenMarks } from '../marks/reaching-marks'
import { removeStretches } from '../revisions/run-revisions'
import { joinsCharacterBefore, joinsEmojiBefore, type CharacterBefore } from '../run/character-classes'
import { addElements, addItem, addText, textElements } from '../run/run-content'
import { CRunElement } from '../run/run-element'
import { isRemovedAlready, isTracked } from '../run/run-review'
import { splitRun } from '../run/run-split'
import { CTextPrItem } from '../run/text-pr-item'
import type { CTextRun } from '../run/text-run'
import {
  correctContent,
  correctCursorPos,
  insertEmptyRun,
  moveCursorTo,
  setContentPos,
} from '../paragraph/content-correction'
import { CParagraphContentPos, findItem, isParagraphItem, isTextRun } from '../cursor/content-pos'
import { applyPropsAround } from '../paragraph/neighbour-props'
import type { CParagraph } from '../paragraph/paragraph'
import { insertContentItems } from '../paragraph/paragraph-content'
import { applyRunProps } from '../paragraph/paragraph-run-props'
import {
  fixedFormIn,
  getContentPos,
  isEndMarkSelected,
  isSelectionEmpty,
  removeSelection,
  selectAll,
  selectedItems,
  setSelectionContentPos,
} from '../cursor/paragraph-selection'
import {
  contentPosOf,
  cursorPlace,
  elementBefore,
  elementBehind,
  placeAt,
  typingPlace,
  type PlacedElement,
  type TextPlace,
} from '../cursor/text-walk'
import { leaveItem, removeSelectedInItems, removeWithItem } from './item-editing'
import { continueLook, lookOf, lookOfSelection, selectedParts } from './removed-look'
import { moveToTypingRun } from './run-for-typing'
import { prepareRunForInput } from './typing-run'
import { typingRulesOf, type RemovalRequest, type TypingRules } from './typing-rules'

/**
 * Inserts something at the cursor, or instead of the selection, and moves the cursor after it. Run properties format
 * the selection, or the text that is typed next.
 */
export function addAtCursor(paragraph: CParagraph, added: CTextPrItem | CRunElement | ParagraphItem): void {
  if (added instanceof CTextPrItem) {
    applyRunProps(paragraph, added.request)
    return
  }
  const isElement = added instanceof CRunElement
  if (!isElement && !acceptsItems(paragraph)) return
  if (paragraph.selection.isUsed) removeSelected(paragraph, 'forwards', isHeldInLine(paragraph, rulesAround(paragraph)))
  leaveFieldForInput(paragraph)
  if (isElement) addElementsByRules(paragraph, [added], ([element]) => addElement(paragraph, element!))
  else addItemsByRules(paragraph, () => insertAtCursor(paragraph, added))
}

/** Whether links, fields and other items can be inserted at the cursor, or instead of the selection. */
export function acceptsItems(paragraph: CParagraph): boolean {
  const place = typingPlace(paragraph)
  const rules = paragraph.selection.isUsed ? rulesAround(paragraph) : place && typingRulesOf(place.run)
  return rules?.acceptsItems !== false
}

/**
 * Calls `add` to insert items at the cursor. A placeholder at the cursor is removed first. Does nothing if items are
 * refused there.
 */
export function addItemsByRules(paragraph: CParagraph, add: () => void): void {
  if (!acceptsItems(paragraph)) return
  const place = typingPlace(paragraph)
  const rules = place && typingRulesOf(place.run)
  if (rules?.isPlaceholder()) rules.beforeInput(paragraph)
  add()
  rules?.afterInput(paragraph)
}

function addElement(paragraph: CParagraph, added: CRunElement): void {
  const run = runForInput(paragraph)
  const fitting = run.math ? run.math.convert(added) : added
  if (fitting) addItem(run, run.cursor, fitting)
  else if (added.kind !== RunElementKind.Tab) {
    leaveItem(paragraph)
    const beside = runForInput(paragraph)
    addItem(beside, beside.cursor, added)
  }
}

/** Inserts elements at the cursor. The typing rules that apply there can replace or refuse them. */
function addElementsByRules(
  paragraph: CParagraph,
  elements: readonly CRunElement[],
  add: (elements: readonly CRunElement[]) => void,
): void {
  const place = typingPlace(paragraph)
  const rules = place && typingRulesOf(place.run)
  if (!rules) return add(elements)
  const fitting = rules.accept(elements)
  if (fitting.length === 0) return
  rules.beforeInput(paragraph)
  add(fitting)
  rules.afterInput(paragraph)
}

/** Types text at the cursor in one step. Replaces the selection, like `addAtCursor`. */
export function typeTextAtCursor(paragraph: CParagraph, text: string): void {
  if (paragraph.selection.isUsed) removeSelected(paragraph, 'forwards', isHeldInLine(paragraph, rulesAround(paragraph)))
  const place = typingPlace(paragraph)
  if (place && typingRulesOf(place.run)) {
    addElementsByRules(paragraph, textElements(text), elements => {
      const run = runForInput(paragraph)
      const { math } = run
      addElements(run, run.cursor, math ? elements.flatMap(element => math.convert(element) ?? []) : elements)
    })
    return
  }
  const run = runForInput(paragraph)
  addText(run, text, run.cursor)
}

/** Returns the run for typed text, like `runForTyping`. While changes are tracked, the run is marked as added. */
function runForInput(paragraph: CParagraph): CTextRun {
  const run = runForTyping(paragraph)
  const prepared = prepareRunForInput(run)
  if (prepared) moveCursorTo(paragraph, { run: prepared, position: prepared.cursor })
  return prepared ?? run
}

/** Moves the cursor into the run for typed text, and returns it. */
function runForTyping(paragraph: CParagraph): CTextRun {
  const { content, cursor } = paragraph
  const place = typingPlace(paragraph)
  if (place && !place.run.holdsEndMark()) return moveToTypingRun(paragraph, place)
  const run = insertEmptyRun(paragraph, Math.min(cursor.index + 1, content.length - 1))
  return moveToTypingRun(paragraph, { run, position: 0 })
}

/**
 * Splits the run with the cursor, and inserts the item between its parts. A container does this itself. If the cursor
 * is in an equation, only another equation is inserted there, and everything else after it.
 */
function insertAtCursor(paragraph: CParagraph, added: ParagraphItem): void {
  const { content, cursor } = paragraph
  const { hasOwnText = false } = added
  if (!hasOwnText) leaveItem(paragraph)
  const holder = content[cursor.index]
  if (holder?.addAtCursor) {
    holder.addAtCursor(added)
    return
  }
  const run = runForTyping(paragraph)
  const { index } = cursor
  if (!hasOwnText) applyPropsAround(added, run.pr)
  insertContentItems(paragraph, index + 1, [added, splitRun(run, run.cursor)])
  cursor.index = hasOwnText ? index + 1 : index + 2
  if (hasOwnText) added.moveCursorToEnd()
  else content[cursor.index]?.moveCursorToStart()
  correctContent(paragraph, index, index + 2)
}

/**
 * Result of a removal.
 * - `changed`: something was removed.
 * - `joinNext`: the paragraph's end mark was selected too, so the container joins the next paragraph to this one.
 * - `atStart`, `atEnd`: there was nothing to remove, so the container continues outside the paragraph.
 */
export type RemovalResult = 'changed' | 'joinNext' | 'atStart' | 'atEnd'

/**
 * Removes the selection, or the text beside the cursor. Backwards, this is a single character, so that an accent is
 * removed without its letter. Forwards, it is a letter with all its accents. Emoji and flags are removed as a whole.
 */
export function removeAtCursor(
  paragraph: CParagraph,
  direction: DeleteDirection,
  { keepsLastMark = false }: { readonly keepsLastMark?: boolean } = {},
): RemovalResult {
  if (keepsLastMark) stayInControl(paragraph)
  const rules = rulesAround(paragraph)
  const request: RemovalRequest = { isForInput: keepsLastMark, hasSelection: !isSelectionEmpty(paragraph) }
  // The element beside the cursor can be in a control that doesn't contain the cursor.
  const beside = request.hasSelection ? undefined : rulesBeside(paragraph, direction)
  const others = beside === rules ? undefined : beside
  if (rules?.remove(request) || others?.remove(request)) {
    if (!paragraph.content.some(item => item.isSelectionEmpty() === false)) removeSelection(paragraph)
    correctContent(paragraph)
    return 'changed'
  }
  const result = withoutEmptiedComments([paragraph], () => removeTarget(paragraph, direction, rules))
  for (const each of [rules, others]) {
    each?.afterRemoval(request, result === 'changed' || result === 'joinNext', paragraph)
  }
  return result
}

function rulesBeside(paragraph: CParagraph, direction: DeleteDirection): TypingRules | undefined {
  if (paragraph.applyToAll) return undefined
  const place = cursorPlace(paragraph)
  const [first] = place ? (direction === 'backwards' ? clusterBefore(place) : clusterAfter(place)) : []
  return first && typingRulesOf(first.run)
}

/**
 * Limits the selection to a content control if all selected text is inside it, so that the control stays when the text
 * is replaced. The selection can begin or end just outside the control, as after a drag.
 */
export function stayInControl(paragraph: CParagraph): void {
  if (!paragraph.selection.isUsed) return
  const [start, end] = selectedItems(paragraph)
  const parts = paragraph.content
    .slice(start, end + 1)
    .flatMap(selectedParts)
    .filter(({ count }) => count > 0)
  const [first, last] = [parts[0], parts.at(-1)]
  const rules = first && typingRulesOf(first.run)
  if (!first || !last || !isHeldInLine(paragraph, rules)) return
  const isClosed = parentsOf(last.run).some(
    holder => isParagraphItem(holder) && holder.refuses?.(LockCheckKind.CheckAddText, false),
  )
  if (isClosed || parts.some(({ run }) => typingRulesOf(run) !== rules)) return
  const [from, to] = [contentPosOf(first), contentPosOf({ run: last.run, position: last.position + last.count })]
  if (!from || !to) return
  moveCursorTo(paragraph, first)
  setSelectionContentPos(paragraph, from, to)
}

/** Whether the whole selection is in one content control within the line. */
function isHeldInLine({ typingRules }: CParagraph, rules: TypingRules | undefined): boolean {
  return rules !== undefined && rules !== typingRules
}

/**
 * Returns the typing rules that apply to the whole selection, or at the cursor. Undefined if there are none in common.
 */
export function rulesAround(paragraph: CParagraph): TypingRules | undefined {
  if (paragraph.applyToAll) return undefined
  const { isUsed } = paragraph.selection
  const [start, end] = isUsed ? (['selectionStart', 'selectionEnd'] as const) : (['cursor', 'cursor'] as const)
  const [first, last] = [start, end].map(which => placeAt(paragraph, getContentPos(paragraph, which)))
  const rules = first && typingRulesOf(first.run)
  return last && typingRulesOf(last.run) === rules ? rules : undefined
}

export type DeleteDirection = 'backwards' | 'forwards'

function removeTarget(paragraph: CParagraph, direction: DeleteDirection, rules?: TypingRules): RemovalResult {
  if (paragraph.applyToAll) {
    selectAll(paragraph)
    removeSelected(paragraph, direction)
    return 'changed'
  }
  if (!isSelectionEmpty(paragraph)) return removeSelected(paragraph, direction, isHeldInLine(paragraph, rules))
  removeSelection(paragraph)
  const place = cursorPlace(paragraph)
  if (place && removeWithItem(paragraph, place, direction)) return 'changed'
  const sign = place && (direction === 'backwards' ? clusterBefore(place) : clusterAfter(place))
  const first = sign?.[0]
  if (!place || !first) return direction === 'backwards' ? 'atStart' : 'atEnd'
  const last = findItem(sign.at(-1)?.run ?? first.run)?.get(0)
  const look = lookOf([{ ...first, count: 1 }])
  const placeAfter = removeElements(sign)
  removeStretches(emptiedFieldAt(first))
  if (direction === 'forwards') {
    if (placeAfter) moveCursorTo(paragraph, placeAfter)
  } else {
    // Text that is typed next has the formatting of the removed text, but is not added to an emptied hyperlink.
    moveCursorTo(paragraph, first)
    correctCursorPos(paragraph)
  }
  correctContent(paragraph, paragraph.cursor.index, last)
  // The cursor can also be in the run that contained the removed text, such as that of a note's raised number.
  if (look && (direction === 'backwards' || typingPlace(paragraph)?.run === first.run)) continueLook(paragraph, look)
  return 'changed'
}

/** Elements that are removed together, in reading order. */
type Cluster = readonly PlacedElement[]

function clusterBefore(place: TextPlace): Cluster {
  let next = elementBefore(place)
  while (next && isSkipped(next)) next = elementBefore(next)
  const sign: PlacedElement[] = []
  for (; next; next = elementBefore(next)) {
    sign.push(next)
    if (!joinsEmojiBefore(next.element.codePoint ?? 0, charactersBefore(next))) break
  }
  return sign.reverse()
}

function clusterAfter(place: TextPlace): Cluster {
  let next = elementBehind(place)
  while (next && isSkipped(next)) next = elementBehind(behind(next))
  const sign: PlacedElement[] = []
  for (; next && next.element.kind !== RunElementKind.ParagraphEnd; next = elementBehind(behind(next))) {
    const isFirst = sign.length === 0
    if (!isFirst && !joinsCharacterBefore(next.element.codePoint ?? 0, charactersBefore(next))) break
    sign.push(next)
  }
  return sign
}

/** Whether deleting skips the element. */
function isSkipped({ element, run }: PlacedElement): boolean {
  return isPassedOver(element) || isRemovedAlready(run)
}

/**
 * Removes the elements, those of each run in one step. Returns the place after them if they are only marked as removed.
 */
function removeElements(sign: Cluster): TextPlace | undefined {
  const parts = new Map<CTextRun, { run: CTextRun; position: number; count: number }>()
  for (const { run, position } of sign) {
    const part = parts.get(run)
    if (part) part.count++
    else parts.set(run, { run, position, count: 1 })
  }
  const stretches = [...parts.values()]
  return removeStretches([...restOfFields(stretches), ...stretches])
}

function behind({ run, position }: TextPlace): TextPlace {
  return { run, position: position + 1 }
}

/** Returns a function that finds the characters before a place. Each character is looked up only once. */
function charactersBefore(place: TextPlace): CharacterBefore {
  const codes: (number | undefined)[] = []
  let last: TextPlace | undefined = place
  return distance => {
    while (last && codes.length < distance) {
      const before: PlacedElement | undefined = elementBefore(last)
      codes.push(before?.element.codePoint)
      last = before
    }
    return codes[distance - 1]
  }
}

/** Removes the selection. The text that is typed next looks like the first removed letter. */
function removeSelected(paragraph: CParagraph, direction: DeleteDirection, isHeld = false): RemovalResult {
  const look = lookOfSelection(paragraph)
  const result = removeSelectedParts(paragraph, direction, isHeld)
  if (look) continueLook(paragraph, look)
  return result
}

/**
 * Removes the selection. Forwards, the cursor is moved past text that is only marked as removed, because the text that
 * replaces it is inserted there. `isHeld` says that the whole selection is in one content control, which is kept.
 */
function removeSelectedParts(paragraph: CParagraph, direction: DeleteDirection, isHeld: boolean): RemovalResult {
  const { content } = paragraph
  const [first, last] = selectedItems(paragraph)
  const isMarkSelected = isEndMarkSelected(paragraph)
  const edges = first === last ? [first] : [first, last]
  const form = fixedFormIn(paragraph)
  const isWhole = (index: number): boolean => {
    const item = content[index]
    return !isHeld && item !== undefined && !isTextRun(item) && index !== form && item.isSelectedAll()
  }
  const inner = removeSelectedInItems(paragraph, index => !isTracked(paragraph) && isWhole(index))
  if (inner && first === last) {
    removeSelection(paragraph)
    moveCursorTo(paragraph, inner)
    correctContent(paragraph, first, first)
    return 'changed'
  }
  const all = content.slice(first, last + 1).flatMap(selectedParts)
  const rest = restOfFields(all)
  if (isTracked(paragraph)) {
    removeSelection(paragraph)
    const behind = removeStretches([...rest, ...all])
    const [start] = all
    if (start) removeStretches(emptiedFieldAt(start))
    const place = (direction === 'forwards' && behind) || start
    if (place) moveCursorTo(paragraph, place)
    correctContent(paragraph)
    return isMarkSelected ? 'joinNext' : 'changed'
  }
  const parts = edges.flatMap(index => (isWhole(index) ? [] : selectedParts(content[index])))
  const firstGone = isWhole(first) ? first : first + 1
  const countGone = (isWhole(last) ? last + 1 : last) - firstGone
  removeSelection(paragraph)

  const [start] = parts
  const before = content[first - 1]
  removeStretches([...rest, ...parts])
  const marksLeft = removeBetweenMarks(paragraph, firstGone, countGone)
  if (start) removeStretches(emptiedFieldAt(start))
  if (start && firstGone > first) moveCursorTo(paragraph, start)
  else setContentPos(paragraph, new CParagraphContentPos(before ? content.indexOf(before) + 1 : 0))
  correctContent(paragraph, first, first + 1 + marksLeft)
  return isMarkSelected ? 'joinNext' : 'changed'
}
