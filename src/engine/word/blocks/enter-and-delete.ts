import { BlockElementType, type BlockElement } from '../text/block-element'
import type { Direction } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { withoutEmptiedComments } from '../text/marks/comment-range'
import { compiledProps } from '../text/paragraph/compiled-props'
import type { CParagraph } from '../text/paragraph/paragraph'
import { isNewParagraph } from '../text/paragraph/new-paragraph'
import { paragraphFields } from '../text/paragraph/paragraph-changes'
import { endRunOf } from '../text/paragraph/paragraph-content'
import { isCursorAtStart, isEndMarkSelected } from '../text/cursor/paragraph-selection'
import { setNumPr, setParagraphIndent } from '../text/paragraph/paragraph-setters'
import { followingStyle, removeFromList, setParagraphStyle } from '../text/paragraph/paragraph-style'
import { splitParagraph, type SplitOptions } from '../text/paragraph/split-join'
import { continueLook, lookOfSelection } from '../text/typing/removed-look'
import { rulesAround, type DeleteDirection, type RemovalResult } from '../text/typing/typing'
import { ReviewType } from '../text/props/review-info'
import { positionTolerance } from '../text/props/text-constants'
import { trackChanges } from '../text/props/track-changes-state'
import { setReviewType } from '../text/revisions/run-revisions'
import { runReviewInfo } from '../text/run/run-changes'
import { isRemovedAlready, isTracked } from '../text/run/run-review'
import type { CBlockContainer } from './block-container'
import { addElement, addElements, removeElements } from './container-content'
import { getCurrentContainer, getCurrentParagraph, moveCursorToElement } from './container-cursor'
import {
  isSelectionEmpty,
  leaveMarkers,
  removeSelection,
  resetSelection,
  selectAll,
  selectedDrawings,
  selectedRange,
  setSelectedRange,
} from './container-selection'
import { SelectionFlag } from './cursor-records'
import { enterControls, holdsLockedControl } from './element-controls'
import { joinWithNext } from './frame-groups'

/**
 * Ends the paragraph at the cursor, and continues the text after it in a new paragraph. A selection is removed first.
 * An empty list item moves up one level or out of the list instead.
 */
export function addNewParagraph(container: CBlockContainer): void {
  const hadSelection = !isSelectionEmpty(container)
  const selected = getCurrentParagraph(container)
  const [first, last] = selectedRange(container)
  if (first === last && selected && rulesAround(selected)?.isPlaceholder()) removeSelection(container)
  else removeSelectedText(container)
  const inner = getCurrentContainer(container)
  const paragraph = inner.content[inner.cursor.index]
  if (!isParagraph(paragraph) || leaveListLevel(paragraph)) return
  if (paragraph.content[paragraph.cursor.index]?.addLineAtCursor?.()) return
  // A new paragraph replaces a placeholder, as typed text does.
  if (paragraph.typingRules?.isPlaceholder()) paragraph.typingRules.beforeInput(paragraph)
  const table = !hadSelection && isCursorAtStart(paragraph) && tableBegunBy(inner, paragraph)
  if (table) {
    addAbove(table.outer, table.element)
    return
  }
  const next = splitAtCursor(inner, paragraph)
  if (next.isEmpty()) continueWithNextStyle(paragraph, next)
  moveCursorToElement(inner, next, 'start')
}

/**
 * Splits the paragraph at the cursor and returns the new paragraph that holds the rest. `createBetween` returns
 * paragraphs to insert between the two.
 */
export function splitAtCursor(
  container: CBlockContainer,
  paragraph: CParagraph,
  { createBetween, ...options }: SplitOptions & { readonly createBetween?: () => readonly CParagraph[] } = {},
): CParagraph {
  const markInfo = endRunOf(paragraph)?.reviewInfo
  const next = container.createParagraph()
  splitParagraph(paragraph, next, options)
  const between = createBetween?.() ?? []
  // The text stays in the same content controls.
  for (const element of [...between, next]) enterControls(element, paragraph.controls)
  addElements(container, paragraph.index + 1, [...between, next])
  if (isTracked(paragraph)) {
    // The original mark stays at the end of the text that it ended before.
    const old = endRunOf(next)
    for (const element of [paragraph, ...between]) {
      const added = endRunOf(element)
      if (added) setReviewType(added, ReviewType.Added)
    }
    if (old) runReviewInfo.set(old, markInfo)
    if (next.pr.PrChange && isNewParagraph(next)) paragraphFields.PrChange.set(next, undefined)
  }
  return next
}

/**
 * Gives the new paragraph `next` the style that follows that of the paragraph before it, such as text after a heading.
 * Such text isn't a heading itself, so it has no outline level of its own.
 */
export function continueWithNextStyle(paragraph: CParagraph, next: CParagraph): void {
  const style = followingStyle(paragraph)
  if (style === undefined) return
  setParagraphStyle(next, style)
  paragraphFields.ExtraParaValue.set(next, undefined)
}

/**
 * Moves an empty list item up one level, or out of the list from the first level. Returns false if the paragraph isn't
 * an empty list item.
 */
function leaveListLevel(paragraph: CParagraph): boolean {
  const { numPr } = paragraph
  if (!numPr || numPr.isNone || !paragraph.isEmpty()) return false
  const { NumId = null, Lvl: level = 0 } = numPr
  if (level > 0) setNumPr(paragraph, NumId, level - 1)
  else removeFromList(paragraph)
  return true
}

/**
 * Returns the table around the paragraph if it is the first element of its text, and the paragraph is the first one in
 * the table. Enter is the only way to get a paragraph above such a table.
 */
function tableBegunBy(
  container: CBlockContainer,
  paragraph: CParagraph,
): { readonly outer: CBlockContainer; readonly element: BlockElement } | undefined {
  const outer = container.outerContainer
  const element = outer?.content[0]
  if (container.owner?.containerKind !== 'cell' || paragraph.index > 0 || !outer || !element) return undefined
  return element.getContainers()[0] === container ? { outer, element } : undefined
}

function addAbove(container: CBlockContainer, element: BlockElement): void {
  const added = container.createParagraph()
  addElement(container, element.index, added)
  moveCursorToElement(container, added, 'start')
}

export interface RemovalOptions {
  /**
   * Whether the mark of the last selected paragraph is kept. Otherwise the next paragraph would be joined to the text
   * that replaces the selection.
   */
  readonly keepsLastMark?: boolean
}

/** Removes the selection, to make room for what is typed or pasted. */
export function removeSelectedText(container: CBlockContainer, { keepsLastMark = true }: RemovalOptions = {}): void {
  const drawings = selectedDrawings(container)
  if (drawings) drawings.makePlace()
  else if (leaveMarkers(container)) return
  // Another user may have removed everything that was selected.
  else if (isSelectionEmpty(container)) removeSelection(container)
  else removeSelected(container, 'forwards', { keepsLastMark })
}

/**
 * Removes the selection, or the text beside the cursor. While changes are tracked, text and marks are only marked as
 * removed, and the cursor skips them. The results `atStart` and `atEnd` mean that there is nothing more to remove, and
 * the owner of the text decides what happens.
 */
export function removeSelected(
  container: CBlockContainer,
  direction: DeleteDirection,
  options: RemovalOptions = {},
): RemovalResult {
  const drawings = selectedDrawings(container)
  if (drawings) return drawings.removeSelected(direction)
  if (container.applyToAll) {
    selectAll(container)
    return removeWithComments(container, { keepsLastMark: true })
  }
  const { content, cursor, selection } = container
  if (selection.isUsed && selection.flag === SelectionFlag.Numbering) {
    for (const paragraph of selection.markers?.paragraphs ?? []) {
      paragraph.removeSelection()
      removeFromList(paragraph)
    }
    resetSelection(container, cursor.index)
    return 'changed'
  }
  if (selection.isUsed && selection.start !== selection.end) return removeWithComments(container, options)

  const index = selection.isUsed ? selection.start : cursor.index
  const element = content[index]
  const hadSelection = selection.isUsed && element?.isSelectionEmpty() === false
  const look = hadSelection && isParagraph(element) ? lookOfSelection(element) : undefined
  resetSelection(container, index)
  cursor.index = index
  if (!element) return 'changed'
  const result = element.removeSelected(direction, options)
  if (result === 'joinNext') {
    if (!options.keepsLastMark) joinNext(container, index, { isBehind: false })
    if (look && isParagraph(element) && element.parent === container) continueLook(element, look)
    return 'changed'
  }
  // Beside an object of an equation, the first press only selects it.
  selection.isUsed = element.isSelectionUse()
  if (result === 'changed' || hadSelection) return 'changed'
  return removeAtEdge(container, element, direction)
}

/**
 * Removes a selection of several elements, and the comments that lose all their text. Such a comment can belong to
 * several paragraphs.
 */
function removeWithComments(container: CBlockContainer, options: RemovalOptions): RemovalResult {
  const edges = selectedRange(container).map(index => container.content[index])
  return withoutEmptiedComments(edges.filter(isParagraph), () => removeRange(container, options))
}

/**
 * Removes the selected part of the first and the last element and everything between them. The remaining parts are
 * joined.
 */
function removeRange(container: CBlockContainer, { keepsLastMark = false }: RemovalOptions): RemovalResult {
  const { content, cursor } = container
  const [first, last] = selectedRange(container)
  const [start, end] = [content[first], content[last]]
  if (!start || !end) return 'changed'
  const isLastMarkSelected = isParagraph(end) && isEndMarkSelected(end) && !keepsLastMark
  const elements = content.slice(first, last + 1)
  const look = isParagraph(start) ? lookOfSelection(start) : undefined
  resetSelection(container, first)
  cursor.index = first

  const isMarkedOnly = trackChanges.isOn && !container.presentation
  const between = elements.slice(1, -1)
  if (isMarkedOnly || !between.every(mayGo)) {
    // From last to first, so that removing one element doesn't move the others.
    for (const element of between.toReversed()) removePart(container, element, true)
  } else {
    removeElements(container, first + 1, between.length, { corrects: false })
  }
  // The cursor has to leave a table that is marked as removed. Text typed there would be removed with the table.
  const isPassed = isMarkedOnly && !isParagraph(start) && start.isSelectedAll()
  const isRemovedWithTable = isParagraph(start) && start.isSelectedAll() && !isParagraph(end) && !keepsLastMark
  for (const element of new Set([end, start])) {
    removePart(container, element, !isParagraph(element) && element.isSelectedAll())
  }
  // If text is left before a table, the marks stay, because the text can't be joined with the table.
  const marked = isParagraph(end) || isRemovedWithTable ? elements.filter(isParagraph) : []
  for (const paragraph of marked.toReversed()) {
    const matches = paragraph !== end || isLastMarkSelected
    if (matches && paragraph.parent === container) joinNext(container, paragraph.index, { isBehind: false })
  }
  let current = start.parent === container ? start : content[Math.min(first, content.length - 1)]
  while (isPassed && current?.elementType === BlockElementType.Table && current.next) current = current.next
  if (current) moveCursorToElement(container, current, current === start ? undefined : 'start')
  if (isParagraph(current)) {
    // Several paragraphs of a content control can have become an empty one.
    current.typingRules?.afterRemoval({ isForInput: keepsLastMark, hasSelection: true }, true, current)
    if (look && (keepsLastMark || current === start)) continueLook(current, look)
  }
  return 'changed'
}

function removePart(container: CBlockContainer, element: BlockElement, isWhole: boolean): void {
  const isMarkedOnly = trackChanges.isOn && !container.presentation
  if (isWhole && isMarkedOnly && element.markRemoved) {
    if (!element.markRemoved()) removeElements(container, element.index)
  } else if (isWhole && !isMarkedOnly && mayGo(element)) removeElements(container, element.index)
  // With an empty selection, a paragraph would remove the letter beside its cursor.
  else if (mayChange(element) && !(isParagraph(element) && element.isSelectionEmpty())) {
    // A placeholder around paragraphs goes, because the text that is joined to it would be replaced with it.
    const keepsLastMark = isParagraph(element) && element.typingRules?.isPlaceholder() === true
    element.removeSelected('forwards', { keepsLastMark })
  }
  element.removeSelection()
}

/** Whether the element can be deleted. Only a content control can prevent this. */
function mayGo(element: BlockElement): boolean {
  return mayChange(element) && controlOwner(element)?.isDeletable !== false
}

function mayChange(element: BlockElement): boolean {
  return controlOwner(element)?.isEditable !== false
}

function controlOwner(element: BlockElement) {
  return element.elementType === BlockElementType.BlockContentControl ? element.getContainers()[0]?.owner : undefined
}

/** Handles Backspace at the start of an element, or Delete at its end. */
function removeAtEdge(container: CBlockContainer, element: BlockElement, direction: DeleteDirection): RemovalResult {
  // Deleting never joins the text of a cell with the text outside.
  if (element.elementType === BlockElementType.Table) return 'changed'
  if (direction === 'backwards' && isParagraph(element) && removeIndent(element)) return 'changed'
  const step: Direction = direction === 'backwards' ? -1 : 1
  const neighbour = container.content[element.index + step]
  if (!neighbour) return direction === 'backwards' ? 'atStart' : 'atEnd'
  if (isParagraph(element) && isParagraph(neighbour)) {
    if (neighbour.typingRules?.isPlaceholder() && !element.isEmpty()) {
      // Text that was joined to a placeholder would be replaced with it.
      neighbour.selectAll(1)
      setSelectedRange(container, neighbour.index, neighbour.index)
      return 'changed'
    }
    const end = endRunOf(step > 0 ? element : neighbour)
    const wasRemoved = end !== undefined && isRemovedAlready(end)
    joinNext(container, Math.min(element.index, neighbour.index), { isBehind: step > 0 })
    return wasRemoved ? removeSelected(container, direction) : 'changed'
  }
  const empty = [element, neighbour].find(candidate => isParagraph(candidate) && candidate.isEmpty())
  moveCursorToElement(container, neighbour, step < 0 ? 'end' : 'start')
  // A text can't end with a table.
  if (isParagraph(empty) && !isNeededBelowTable(container, empty) && !holdsLockedControl(empty))
    removeParagraph(container, empty)
  return 'changed'
}

function isNeededBelowTable(container: CBlockContainer, { index, previous }: CParagraph): boolean {
  const isLast = index === container.content.length - 1
  return isLast && previous?.elementType === BlockElementType.Table && container.owner?.containerKind !== 'control'
}

/** Removes a paragraph. While changes are tracked, only its mark is marked as removed. */
function removeParagraph(container: CBlockContainer, paragraph: CParagraph): void {
  if (isTracked(paragraph) && !isOwnMark(paragraph)) markRemoved(paragraph)
  else removeElements(container, paragraph.index)
}

/**
 * Removes one of the things before the first letter: first the list marker, then the indent of the line, then that of
 * the text. Returns false if there are none.
 */
function removeIndent(paragraph: CParagraph): boolean {
  if (paragraph.numPr && !paragraph.numPr.isNone) {
    removeFromList(paragraph)
    return true
  }
  const { FirstLine = 0, Left = 0 } = compiledProps(paragraph).ParaPr.Ind
  if (Math.abs(FirstLine) > positionTolerance) setParagraphIndent(paragraph, { FirstLine: 0 })
  else if (Math.abs(Left) > positionTolerance) setParagraphIndent(paragraph, { Left: 0 })
  else return false
  return true
}

function isOwnMark(paragraph: CParagraph): boolean {
  const info = endRunOf(paragraph)?.reviewInfo
  return info?.Type === ReviewType.Added && info.isCurrentUser()
}

function markRemoved(paragraph: CParagraph): void {
  const end = endRunOf(paragraph)
  if (end) setReviewType(end, ReviewType.Removed, { remembersAddition: true })
}

/**
 * Removes the mark of a paragraph, which joins it with the next one. The formatting of the first paragraph stays,
 * unless it is empty: then the whole paragraph is removed. If the mark is only marked as removed, `isBehind` moves the
 * cursor past it.
 */
function joinNext(container: CBlockContainer, index: number, { isBehind }: { readonly isBehind: boolean }): void {
  const { content, cursor } = container
  const [paragraph, next] = [content[index], content[index + 1]]
  if (!isParagraph(paragraph) || !next || isEndOfForm(container, paragraph, next)) return
  const isEmptied = paragraph.isEmpty({ removed: true }) || paragraph.typingRules?.isPlaceholder() === true
  if (holdsLockedControl(isEmptied ? paragraph : next)) return
  if (isTracked(paragraph) && !isOwnMark(paragraph)) {
    markRemoved(paragraph)
    if (isBehind) moveCursorToElement(container, next, 'start')
    else if (cursor.index !== index) moveCursorToElement(container, paragraph, 'end')
    return
  }
  if (paragraph.isEmpty()) {
    moveCursorToElement(container, next, 'start')
    withoutEmptiedComments([next].filter(isParagraph), () => removeElements(container, index))
  } else if (isParagraph(next)) {
    moveCursorToElement(container, paragraph, 'end')
    withoutEmptiedComments([paragraph], () => {
      joinWithNext(paragraph, next)
      removeElements(container, index + 1)
    })
  }
}

/**
 * Whether a form that is being filled in ends between two elements. Joining them would remove the emptied form, or
 * change the text below it.
 */
function isEndOfForm({ document }: CBlockContainer, { controls }: BlockElement, next: BlockElement): boolean {
  return document?.isFillingForms === true && controls.some(control => !next.controls.includes(control))
}
